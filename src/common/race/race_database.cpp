#include "common/race/race_database.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/paths.h"

#include <ranges>

namespace common {

namespace {

QStringList timeOfDayForChipReads()
{
    QStringList statements;
    for (const char* line : {"xips", "Sortida"})
        for (int race = 1; race <= 5; ++race)
            statements << QString("ALTER TABLE %1%2 ADD COLUMN hora TEXT COLLATE NOCASE NOT NULL DEFAULT ''")
                              .arg(line)
                              .arg(race);
    return statements;
}

/// Step n leads to version n. `data/schemas/cursa.sql` has them all, and names their number.
const QList<QStringList> stepsOfRaces = {
    {"ALTER TABLE master ADD COLUMN ncursa TEXT NOT NULL DEFAULT ''"},
    timeOfDayForChipReads(),
};

/// The same for `challenges.sql`.
const QList<QStringList> stepsOfSeries = {
    {"ALTER TABLE equips ADD COLUMN numeroClas INTEGER NOT NULL DEFAULT 0",
        "ALTER TABLE equips2 ADD COLUMN numeroClas INTEGER NOT NULL DEFAULT 0"},
};

/// In older races whoever was registered next got the id of the last rider when that one had been deleted.
bool givesIdsAgain(const platform::Database& database)
{
    return isRaceDatabase(database.path()) && !database.hasTable("sqlite_sequence");
}

int versionOf(const platform::Database& database)
{
    return database.number("PRAGMA user_version");
}

}

platform::Transaction& keepingIds(platform::Transaction& race)
{
    if (!givesIdsAgain(race))
        return race;
    for (const QString& copy : {tables::manualBackup, tables::automaticBackup})
        if (race.database().hasTable(copy)) // it may know somebody by the id that another one has got since
            race.run("UPDATE " + copy + " AS copied SET id=copied.id+50000 FROM " + tables::riders
                + " AS rider WHERE rider.id=copied.id AND (rider.DNI='' OR rider.DNI<>copied.DNI)"
                  " AND rider.nom||rider.cognom1||rider.cognom2<>copied.nom||copied.cognom1||copied.cognom2");
    const auto made = race.database().read(
        "SELECT sql FROM sqlite_master WHERE tbl_name=? COLLATE NOCASE AND sql<>'' ORDER BY type='table' DESC",
        {tables::riders}, [](const platform::Row& row) { return row.text(0); });
    const QString former = "masterAnterior";
    race.run("ALTER TABLE " + tables::riders + " RENAME TO " + former);
    race.run(QString(made.front()).replace("INTEGER PRIMARY KEY", "INTEGER PRIMARY KEY AUTOINCREMENT"));
    race.run("INSERT INTO sqlite_sequence VALUES (?,100000)", {tables::riders});
    race.run("INSERT INTO " + tables::riders + " SELECT * FROM " + former);
    race.run("DROP TABLE " + former);
    for (const QString& index : made | std::views::drop(1))
        race.run(index);
    return race;
}

void bringUpToDate(platform::Database& database)
{
    const QList<QStringList>& steps = isRaceDatabase(database.path()) ? stepsOfRaces : stepsOfSeries;
    const auto newest = int(steps.size());
    const int version = versionOf(database);
    if (version > newest)
        throw platform::Failure(text::databaseTooNew.with(database.path()));
    if (!platform::mayBeChanged(database.path()))
        return;
    // Within the transactions all is read again: a second computer may have been quicker.
    if (version < newest) {
        platform::Transaction transaction(database);
        for (int step = versionOf(database); step < newest; ++step)
            for (const QString& statement : steps[step])
                transaction.run(statement);
        transaction.run(QString("PRAGMA user_version=%1").arg(newest));
        transaction.commit();
    }
    if (givesIdsAgain(database))
        try {
            platform::Transaction transaction(database);
            keepingIds(transaction).commit();
        } catch (const platform::Failure&) {
            // On a full disk the race can still be looked at and printed. The first change of riders tries again.
        }
}

bool isRaceDatabase(const QString& path)
{
    return platform::nameOf(path).compare(files::raceDatabase, Qt::CaseInsensitive) == 0;
}

}
