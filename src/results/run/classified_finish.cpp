#include "results/run/classified_finish.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "common/values/times.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/ranking/special.h"
#include "results/run/classification_run.h"
#include "results/run/team_scores.h"

#include <algorithm>
#include <set>
#include <tuple>

namespace results {

using racedata::Rider;
using racedata::Team;

namespace {

QStringList passesWon(const Rider& rider)
{
    QStringList won;
    for (const racedata::PassColumns& columns : racedata::passColumns)
        if (rider.*columns.punts > 0)
            won << columns.code << QString::number(rider.*columns.punts) << rider.*columns.llocs
                << rider.*columns.ultimPas;
    return won;
}

/// What a classification gives a rider and a series takes from him. Who has not arrived can have points too.
QStringList resultOf(const Rider& rider)
{
    QStringList result = passesWon(rider);
    result << racedata::letterOf(rider.retirat) << common::RaceTime::storedOrZero(rider.tempsTotal).text()
           << rider.bonifTemps;
    for (const int number : {rider.clasificacio, rider.centesimesTotals, rider.clasChallenge, rider.clasChallengeCat,
             rider.clasChallengeVolta})
        result.append(QString::number(number));
    for (const double points : {rider.puntometro, rider.puntsRegularitat, rider.puntsChallenge, rider.puntsChallengeCat,
             rider.puntsChallengeVolta})
        result.append(QString::number(points));
    return result;
}

using TeamResult = std::tuple<QString, int, double, double, int, QString, int>;

/// What a series adds up, by club. Rows without a result come and go with the riders.
std::set<TeamResult> resultsOf(const std::vector<Team>& teams)
{
    std::set<TeamResult> results;
    for (const Team& team : teams)
        for (const auto ranking : {TeamRanking::first, TeamRanking::second}) {
            const TeamColumns& columns = columnsOf(ranking);
            if (team.*columns.clasificacio > 0 || team.*columns.puntsChallenge != 0)
                results.emplace(racedata::clubKey(team.club), team.*columns.clasificacio, team.*columns.puntsChallenge,
                    team.*columns.puntometro, team.*columns.numeroClas, team.*columns.temps, team.*columns.centesimes);
        }
    return results;
}

}

void noteClassifiedFinish(const common::Race& race)
{
    if (!race.record().isInSeries())
        return;
    const QString file = race.file(files::classifiedFinish);
    if (racedata::anybodyHasArrived(race))
        platform::writeLines(file, {QString::number(race.record().numEtapa)});
    else
        platform::removeFile(file);
}

int numberWhenClassified(const QString& raceFolder)
{
    // Earlier versions wrote a checksum before it, the first ones nothing else.
    const QStringList lines = platform::linesIn(platform::joined(raceFolder, files::classifiedFinish));
    return lines.isEmpty() ? 0 : lines.last().toInt();
}

bool hasChangedSinceClassified(const common::Race& race)
{
    if (!common::wasClassified(race.folder()))
        return false;
    const auto riders = racedata::readRows<Rider>(race.database(), tables::riders);
    const auto teams = racedata::readRows<Team>(race.database(), tables::teams);
    const SeriesShare today = ClassificationRun(race).forSeries(riders, teams);
    return !std::ranges::equal(riders, today.riders, {}, resultOf, resultOf)
        || resultsOf(teams) != resultsOf(today.teams);
}

}
