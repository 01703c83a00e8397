#include "capture/reads/clearing.h"

#include "capture/reads/capture_files.h"
#include "capture/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/foreign_table.h"
#include "racedata/backups.h"

#include <QFile>

namespace capture {

namespace {

void emptyTable(const QString& path, const QString& table)
{
    platform::Database database(path);
    if (database.isEmpty(table)) // the copy of the last race stays
        return;
    platform::Transaction transaction(database);
    racedata::buidarTaula(transaction, table, "copiaSeguridadlecturas");
    transaction.commit();
}

/// It stays the same file, as the system that writes it may have it open.
void emptyExport(const QString& path)
{
    const auto lines = platform::readBytes(path);
    if (!lines)
        throw platform::Failure(text::exportMissing.with(path));
    if (lines->isEmpty()) // the copy of the last race stays
        return;
    platform::writeBytes(path.chopped(4) + "_Copia.txt", *lines);
    QFile file(platform::realPath(path));
    if (!file.open(QIODevice::ReadWrite) || file.size() != lines->size() || !file.resize(0))
        throw platform::Failure(text::exportNotEmptied.with(path));
}

}

int clearReads(const TimingSystem& system, const QString& path, const QString& raceFolder)
{
    CaptureState state{0, system.hasTransponders()};
    if (system.isExport())
        emptyExport(path);
    else if (system.system == System::decoderLink)
        emptyTable(path, system.table);
    else
        state.taken = platform::ForeignTable(path, system.table, system.columns).count();
    reiniciaCaptures(raceFolder, state, path);
    return state.taken;
}

}
