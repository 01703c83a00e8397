#include "challenge/standings/classified_races.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/run/classified_finish.h"

namespace challenge {

bool hasGivenPoints(const platform::Database& race)
{
    return race.number("SELECT count(*) FROM master WHERE puntsChallenge>0 OR puntsChallengeCat>0") > 0;
}

LaterRaces laterClassified(const common::Series& series, int race)
{
    const QStringList names = series.raceNames();
    const auto dayOf = [&](int number) { return names.value(number - 1).left(8); };
    const bool isByPoints = series.record().isByPoints();
    const auto givesPoints = [&](const QString& folder) {
        const QString database = platform::joined(folder, files::raceDatabase);
        return isByPoints && platform::exists(database) && hasGivenPoints(platform::Database(database));
    };
    LaterRaces later;
    for (int number = race + 1; number <= names.size(); ++number) {
        const QString folder = series.raceFolder(number);
        const bool wasFinished = common::wasClassified(folder);
        if (wasFinished && dayOf(number) == dayOf(race)) {
            later.ofSameDay.push_back(number);
            later.onRequest.clear(); // those before it count with it
        } else if (wasFinished || givesPoints(folder)) {
            later.onRequest.push_back(number);
        }
    }
    return later;
}

QStringList movedSinceClassified(const common::Series& series)
{
    QStringList moved = series.raceNames();
    moved.removeIf([&](const QString& name) {
        const int then = results::numberWhenClassified(series.file(name));
        return then == 0 || then == series.numberOf(name);
    });
    return moved;
}

}
