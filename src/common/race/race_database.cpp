#include "common/race/race_database.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"

#include <QFileInfo>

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

int versionOf(const platform::Database& database)
{
    return database.number("PRAGMA user_version");
}

bool isWritable(const QString& path)
{
    return QFileInfo(platform::realPath(path)).isWritable();
}

}

void bringUpToDate(platform::Database& database)
{
    const QList<QStringList>& steps = isRaceDatabase(database.path()) ? stepsOfRaces : stepsOfSeries;
    const auto newest = int(steps.size());
    const int version = versionOf(database);
    if (version > newest)
        throw platform::Failure(text::databaseTooNew.with(database.path()));
    if (version == newest || !isWritable(database.path()) || !isWritable(platform::folderOf(database.path())))
        return;
    platform::Transaction transaction(database);
    // Read again: a second computer may have been quicker.
    for (int step = versionOf(database); step < newest; ++step)
        for (const QString& statement : steps[step])
            transaction.run(statement);
    transaction.run(QString("PRAGMA user_version=%1").arg(newest));
    transaction.commit();
}

bool isRaceDatabase(const QString& path)
{
    return platform::nameOf(path).compare(files::raceDatabase, Qt::CaseInsensitive) == 0;
}

}
