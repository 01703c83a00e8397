#include "timetrial/exchange/other_race.h"

#include "platform/files/paths.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/clubs/timed_clubs.h"
#include "racedata/entries/merged_entries.h"
#include "racedata/timing/arrival_file.h"
#include "racedata/timing/chip_reads.h"
#include "riders/stage_entries.h"
#include "timetrial/start/start_data.h"
#include "timetrial/teams/team_rows.h"

namespace timetrial {

namespace {

int importEntries(const Trial& trial, const platform::Database& there, platform::Transaction& transaction)
{
    // Riders of a team have no start of their own, but the order in which they came in with it.
    return trial.isOfTeams() ? racedata::sincronitzaInscripcio(there, transaction)
                             : racedata::importaInscripcio(there, transaction);
}

}

QStringList replacedByImport(const Trial& trial, const QString& database)
{
    const platform::Database there(database, platform::Database::Mode::readOnly);
    return racedata::replacedEntries(trial.race().database(), racedata::EntryRules::of(trial.race()),
        [&](platform::Transaction& transaction) { importEntries(trial, there, transaction); });
}

ImportedEntries importRegistrations(const Trial& trial, const QString& database)
{
    const platform::Database there(database, platform::Database::Mode::readOnly);
    ImportedEntries imported;
    const riders::StageEntries entries(trial.race());
    trial.race().store(common::Change::riders, [&](platform::Transaction& transaction) {
        racedata::FilesByBib files(transaction);
        racedata::TimedClubs clubs(transaction);
        imported.changed = importEntries(trial, there, transaction);
        imported.remarks = {files.follow(), clubs.follow()};
    });
    imported.remarks += entries.handOn();
    return imported;
}

QStringList filesOfTiming(const Trial& trial)
{
    QStringList names = startDataFiles() + QStringList(racedata::chipReadsFile);
    if (trial.isOfTeams())
        names.append(platform::nameOf(fileOfTeams(trial.race())));
    for (const racedata::TimingPoint at : racedata::pointsWithArrivals())
        names.append(platform::nameOf(racedata::arrivalFile(trial.race(), at).path()));
    return names;
}

}
