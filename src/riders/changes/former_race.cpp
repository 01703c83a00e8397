#include "riders/changes/former_race.h"

#include "common/office/replaced.h"
#include "common/race/race_archive.h"
#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/backups.h"
#include "racedata/clubs/team_table.h"
#include "riders/exchange/copied_folder.h"
#include "riders/other_stages.h"

namespace riders {

namespace {

using common::Race;

QStringList filesOfFormerRace(const Race& race)
{
    const QString& folder = race.folder();
    QStringList names = imports::filesOfTheDay(folder);
    for (const QString& pattern : {QString("*.pas"), QString("*serie*.txt"), QString("*_cami.txt"), // passes, rounds
             files::teamPoints, files::withdrawn, files::classifiedFinish})
        names += platform::fileNames(folder, pattern);
    names.removeIf([&](const QString& name) { return !platform::exists(platform::joined(folder, name)); });
    names.removeDuplicates();
    return names;
}

/// The databases of the stages behind the first one, where everybody is registered, and that of their master.
QStringList registeredWith(const Race& race)
{
    return race.record().numEtapa > 1 ? QStringList() : databasesOfTheTour(race);
}

/// Whatever was entered there, read or kept for somebody. Only categories are set up before.
void emptyTables(platform::Transaction& race)
{
    for (const QString& table : race.database().read("SELECT name FROM sqlite_master WHERE type='table'", {},
             [](const platform::Row& row) { return row.text(0); }))
        if (table.startsWith("copia")) // an empty copy would be one that can be recovered
            race.run("DROP TABLE " + platform::quotedName(table));
        else if (!table.startsWith("sqlite_") && table != tables::categories)
            racedata::buidarTaula(race, table);
}

void clear(Race& race)
{
    using common::Change;
    race.store(Change::riders | Change::finishes | Change::places, [&](platform::Transaction& transaction) {
        emptyTables(transaction);
        platform::removeTogether(transaction, filesOfFormerRace(race));
    });
}

std::shared_ptr<Race> raceOf(const Race& first, const QString& database)
{
    return std::make_shared<Race>(first.installation(), platform::folderOf(database));
}

}

bool hasFormerRace(const RiderTable& table)
{
    if (!table.isRace())
        return false;
    const Race& first = *table.race();
    return !filesOfFormerRace(first).isEmpty() || std::ranges::any_of(registeredWith(first), [&](const QString& path) {
        return common::isRaceDatabase(path) && !filesOfFormerRace(*raceOf(first, path)).isEmpty();
    });
}

QString packRace(const RiderTable& table)
{
    const Race& first = *table.race();
    const QString folder = registeredWith(first).isEmpty() ? first.folder() : first.folderAround();
    const QString archive = common::archiveOfReplaced(first.installation().folders(), platform::nameOf(folder));
    common::packRaces(folder, archive);
    return archive;
}

QString clearFormerRace(const RiderTable& table)
{
    const QString archive = packRace(table);
    Race& first = *table.race();
    for (const QString& path : registeredWith(first)) {
        if (common::isRaceDatabase(path)) {
            clear(*raceOf(first, path));
            continue;
        }
        platform::Database master(path);
        platform::Transaction transaction(master);
        racedata::buidarTaula(transaction, tables::riders);
        transaction.commit();
    }
    clear(first); // at last: with riders in it the command can be repeated
    return archive;
}

}
