#pragma once
#include "common/race/race.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"

/// The copy of a race on another computer, whose drive can be reached from here.
namespace test {

inline void copyRace(const common::Race& race, const QString& there)
{
    platform::makeFolder(there);
    for (const QString& name : platform::fileNames(race.folder()))
        platform::copyFile(race.file(name), platform::joined(there, name));
}

/// Somebody there changes his riders.
inline void runThere(const QString& there, const QString& statement)
{
    platform::Database database(platform::joined(there, files::raceDatabase));
    platform::Transaction transaction(database);
    transaction.run(statement);
    transaction.commit();
}

}
