#include "racedata/files_by_bib.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/entries/identities.h"
#include "racedata/ranking/pass_bibs.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "racedata/timing/captured_bibs.h"
#include "racedata/timing/lap_files.h"
#include "riders/texts.h"

#include <algorithm>

namespace racedata {

namespace {

/// "Meta volant de : Puigdaura: 3, 1; Pas de muntanya 2ª : Coll: 4"
QString listed(const EmptiedPlaces::ByPass& passes)
{
    QStringList words;
    for (const auto& [pass, bibs] : passes)
        words.append(pass + ": " + bibs.join(", "));
    return words.join("; ");
}

}

FilesByBib::FilesByBib(platform::Transaction& riders, const QString& table)
    : riders_(riders)
    , table_(table)
{
    const QString folder = platform::folderOf(riders.database().path());
    if (std::ranges::any_of(QStringList{"*.pas", "Sprints*.txt", "entradaCRI*.dat", "???volta*.vts"},
            [&](const QString& pattern) { return !platform::fileNames(folder, pattern).isEmpty(); }))
        before_ = readStarters(riders, table);
}

QString FilesByBib::follow(BibMoves::Missing missing)
{
    if (before_.empty())
        return {};
    const BibMoves moves(before_, readStarters(riders_, table_), missing);
    const QString folder = platform::folderOf(riders_.database().path());
    const std::set<int> withLaps = bibsWithLaps(folder);
    EmptiedPlaces emptied;
    if (table_ != tables::riders) {
        moveSprints(riders_, sprintFileOf(table_), moves, emptied);
    } else {
        movePasses(riders_, moves, emptied);
        moveCapturedTimes(riders_, moves);
        if (withLaps.empty())
            for (const QString& pattern : {"Sprints.txt", "Sprints?.txt"}) // one for each race of the day
                for (const QString& file : platform::fileNames(folder, pattern))
                    moveSprints(riders_, file, moves, emptied);
    }
    if (!emptied.ofRidersWithoutBib.empty())
        throw platform::Failure(text::bibsStandAtPasses.with(listed(emptied.ofRidersWithoutBib)));
    QStringList remarks;
    if (!emptied.ofNobody.empty())
        remarks.append(text::placesAreNobodys.with(listed(emptied.ofNobody)));
    if (std::ranges::any_of(
            moves.riders(), [&](const auto& rider) { return !rider.bibNow && withLaps.contains(rider.before.dorsal); }))
        remarks.append(text::lapsStayWithBibs);
    return remarks.join(u'\n');
}

QString esborraInscrits(platform::Transaction& transaction, const QString& table, const Condition& riders)
{
    FilesByBib files(transaction, table);
    esborra(transaction, table, riders);
    return files.follow(BibMoves::Missing::deleted);
}

}
