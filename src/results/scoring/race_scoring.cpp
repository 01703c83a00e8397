#include "results/scoring/race_scoring.h"

#include "common/race/journeys.h"
#include "common/race/race_folder.h"
#include "common/race/team_rule.h"
#include "common/series/races_that_count.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "setup/scales/scale.h"
#include "setup/series/scale_titles.h"

#include <cmath>

namespace results {

namespace {

/// A race that has stood alone had a scale of its own, which the series need not have. The usual one is that of riders:
/// teams get points by it only where it is offered for them.
QString scaleOr(const QString& chosen, const common::Race& race, setup::ScalesOf whom)
{
    const QStringList offered = setup::scaleTitles(race.folderAround(), whom);
    const bool isThere = offered.isEmpty() || platform::exists(platform::joined(race.folderAround(), chosen + ".pts"));
    const bool isKnown
        = offered.contains(chosen, Qt::CaseInsensitive) || (isThere && chosen != setup::usualPointsScale);
    const QString usual = whom == setup::ScalesOf::riders ? setup::usualPointsScale : QString();
    return !chosen.isEmpty() && isKnown ? chosen : offered.value(0, usual);
}

/// As long as the series offers no scale, the race stays free to take the first that it will.
QString storedTitle(const QString& title, const common::Race& race, setup::ScalesOf whom)
{
    const bool isMakeshift = title == setup::usualPointsScale && race.record().isInSeries()
        && setup::scaleTitles(race.folderAround(), whom).isEmpty();
    return isMakeshift ? QString() : title;
}

/// Of this race, else of the nearest one before it that has some, so that a choice holds until somebody changes it.
setup::CategorySelection groupScalesFor(const common::Race& race)
{
    QStringList folders = {race.folder()};
    if (race.record().isChallenge())
        folders += common::earlierRaces(race.folder());
    for (const QString& folder : folders)
        if (const auto chosen = setup::readSelection(platform::joined(folder, groupScalesName)))
            return *chosen;
    return {};
}

ByHand byHand(int stored)
{
    return ByHand(std::clamp(stored, int(ByHand::nothing), int(ByHand::everything)));
}

RaceScoring scoringBy(const common::RegistreCursa& record, const common::Race& race)
{
    RaceScoring scoring;
    scoring.riderScale = scaleOr(record.fitxerPuntsChallenge, race, setup::ScalesOf::riders);
    scoring.teamScale = scaleOr(record.fitxerPuntsCursa, race, setup::ScalesOf::teams);
    scoring.groupScales = groupScalesFor(race);
    scoring.ridersByHand = byHand(record.modePuntsIndividuals);
    scoring.teamsByHand = byHand(record.modePuntsEquips);
    scoring.racesHeld = record.isInSeries() ? common::numberInSeries(race.folder()) : 1;
    scoring.racesThatCount = record.provesPuntuables;
    scoring.riderPercent = record.xifraRepte1;
    scoring.teamPercent = record.xifraRepte2;
    return scoring;
}

}

RaceScoring RaceScoring::of(const common::Race& race)
{
    return scoringBy(race.record(), race);
}

RaceScoring RaceScoring::proposedFor(const common::Race& race)
{
    common::RegistreCursa record = race.record();
    if (record.isInSeries())
        common::takeRacesThatCount(record, race.folder());
    return scoringBy(record, race);
}

void RaceScoring::store(common::Race& race) const
{
    race.store(common::Change::settings, [&](platform::Transaction& transaction) {
        if (!groupScales.empty()) {
            platform::changeTogether(transaction, {groupScalesName, files::raceRecord});
            setup::writeSelection(race.file(groupScalesName), groupScales);
        }
        race.changeRecord([&](common::RegistreCursa& record) {
            record.fitxerPuntsChallenge = storedTitle(riderScale, race, setup::ScalesOf::riders);
            record.fitxerPuntsCursa = storedTitle(teamScale, race, setup::ScalesOf::teams);
            record.puntsRepartits
                = int(std::lround(ridersByHand == ByHand::everything ? 0 : pointsOfFirstPlace(race, riderScale)));
            record.modePuntsIndividuals = int(ridersByHand);
            record.modePuntsEquips = int(teamsByHand);
            record.provesPuntuables = racesThatCount;
            record.xifraRepte1 = riderPercent;
            record.xifraRepte2 = teamPercent;
        });
    });
}

QString RaceScoring::scaleFor(const common::CategorySet& categories) const
{
    const auto chosen = std::ranges::find(groupScales, categories, &setup::CategoryEntry::categories);
    return chosen == groupScales.end() ? riderScale : chosen->title;
}

bool isScoredByOperator(const common::Race& race)
{
    return race.record().isChallenge() && !race.isTrackMeeting()
        && common::readSeriesRecord(race.folderAround()).isByPoints();
}

bool penalisesTeams(const common::RegistreCursa& race, const common::RaceKind& kind)
{
    const bool ranksTeams = race.prolog != 1 && race.senseClasEquips != 1 && !common::rules::isRelay.holdsFor(kind);
    return race.penalitzacioEquips == 1 && ranksTeams && common::countsFirstRiders(common::TeamRule(race.modeEquips))
        && byHand(race.modePuntsEquips) != ByHand::everything;
}

void storeUsualScoring(common::Race& race)
{
    const bool ranksTeamsByPoints
        = race.record().isOneDay() && common::TeamRule(race.record().modeEquips) == common::TeamRule::groupsByPoints;
    if (!isScoredByOperator(race) && !ranksTeamsByPoints)
        return;
    const common::NobodysWork storing(race.folder());
    RaceScoring::of(race).store(race);
    storing.end();
}

double pointsOfFirstPlace(const common::Race& race, const QString& scale)
{
    if (!platform::faultOfFileName(scale).isEmpty())
        return 0;
    const QString folder = race.record().isOneDay() ? race.folder() : race.folderAround();
    return setup::Scale::read(platform::joined(folder, scale + ".pts")).value_or(setup::Scale()).of(1);
}

}
