#include "riders/exchange/copied_folder.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "printing/official/acta.h"
#include "riders/texts.h"

namespace riders::imports {

namespace {

/// Title, day and winners: no two races have the same.
const QString summary = "dadesCursa Total.txt";

}

QStringList filesOfTheDay(const QString& folder)
{
    QStringList names = {summary, files::officialRemarks, platform::nameOf(printing::Acta::pathIn(folder))};
    for (const char* pattern : {"CRI*.dat", "stoppedCRI*.dat", "RAVOD*.dat", "iniciRavod*.txt", // clocks
             "entradaCRI*.dat", "entradaALGE*.dat", "Cronotec.dat", "lecturesXip.dat", "ultimo en llegar*.dat",
             "intermitg*.dat", "serie.dat", // times, and the run in work
             "*.vts", "???punt*.dat", "pendents*.txt", "voltesCronometrades.dat", // laps
             "control de salida*", "control de pas*.txt", // who was seen
             "Sprints*.txt", "Borrados_Pista.dat"}) // points, and whose were cleared
        names += platform::fileNames(folder, pattern);
    return names;
}

QString removeFormerDay(platform::Transaction& riders, const QString& original)
{
    const QString folder = platform::folderOf(riders.database().path());
    const auto isAsThere = [&](const QString& name) {
        const auto here = platform::readBytes(platform::joined(folder, name));
        return here && here == platform::readBytes(platform::joined(original, name));
    };
    if (!isAsThere(summary))
        return {};
    QStringList names = filesOfTheDay(folder);
    names.removeIf(std::not_fn(isAsThere));
    platform::removeTogether(riders, names);
    return text::formerDayIsGone;
}

}
