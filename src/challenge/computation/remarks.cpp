#include "challenge/computation/remarks.h"

#include "challenge/kind_rules.h"
#include "challenge/lists/rider_lists.h"
#include "challenge/texts.h"
#include "platform/failure.h"
#include "racedata/clubs/same_club.h"
#include "racedata/ranking/team_results.h"
#include "results/scoring/race_scoring.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/series/scale_titles.h"
#include "setup/texts.h"

#include <map>

namespace challenge {

namespace {

/// Of a time trial, which cannot have lap groups, the operator hears once.
QString remarkOnRaceWithoutPoints(const SeriesRows& rows, const RaceRows& race, bool wasTold)
{
    if (race.record.isStageRace())
        return text::stagesGiveNoPoints;
    const bool hasGroups = !common::CategorySet::parse(race.record.grup(1).categories).isEmpty();
    if (strandOfGeneral(rows.settings) != Strand::lapGroup || hasGroups)
        return text::raceWithoutPoints.with(race.name);
    const QString remark = text::raceWithoutLapGroups.with(race.name);
    if (!rules::startsApart.holdsFor(race.kind))
        return remark + u' ' + text::lapGroupsAreChosen;
    return wasTold ? QString() : remark;
}

/// It was called off, or is still being ridden: only the operator knows.
QString remarkOnRaceWithoutFinish(const SeriesRows& rows, const RaceRows& race, bool wasTold)
{
    if (rows.isOnTrack || wasTold)
        return {};
    if (!race.wasFinished())
        return text::raceWithoutFinish.with(race.name);
    return race.withoutFinish.isEmpty()
        ? QString()
        : text::raceWithoutFinish.with(race.name + ": " + race.withoutFinish.join(", "));
}

/// What its classification lacks.
QString remarkOnOldClassification(const SeriesRows& rows, const RaceRows& race)
{
    QStringList unplaced;
    for (const RaceRider& rider : race.riders)
        if (rider.result.outcome == Outcome::classified && !rider.result.isPlaced())
            unplaced.append(QString::number(rider.dorsal));
    if (!unplaced.isEmpty() && !rows.isOnTrack)
        return text::finishersWithoutPlace.with(race.name, unplaced.join(", "));
    if (race.hasChangedSinceClassified)
        return text::raceChangedSinceClassified.with(race.name);
    const bool isOnlyTimed = rules::hasPlacesWhileTimed.holdsFor(race.kind) && !race.wasClassified;
    return isOnlyTimed ? text::trialNotClassified.with(race.name) : QString();
}

/// Some were taken out of an earlier stage after the later ones: in those they still count for their teams, and for the
/// places of the others. Whoever was only too late there has mostly been put out by a winner's time that was corrected
/// since, and his later results are good.
void remarkOnRidingOnAfterLeaving(SeriesRows& rows, const std::vector<RiderStanding>& riders)
{
    QStringList withdrawn;
    std::map<int, QStringList> tooLate; // by stage
    for (const RiderStanding& rider : riders) {
        if (rider.retirat != racedata::Status::withdrawn || rider.etapaRet == 0)
            continue;
        const auto later = rider.results.begin() + rider.etapaRet;
        const bool wasTooLate = std::prev(later)->outcome == Outcome::outsideLimit;
        if (std::any_of(later, rider.results.end(),
                [](const RiderResult& result) { return result.outcome == Outcome::classified; }))
            (wasTooLate ? tooLate[rider.etapaRet] : withdrawn).append(QString::number(rider.dorsal));
    }
    for (const auto& [stage, bibs] : tooLate)
        rows.remarks.append(
            text::lateRidersRodeOn.with(rows.races[size_t(stage - 1)].name, bibs.join(", "), text::foraDeControl));
    if (!withdrawn.isEmpty())
        rows.remarks.append(text::ridersRodeOnAfterLeaving.with(withdrawn.join(", ")));
}

/// For which club each rider rode last, by identity.
QHash<QString, QString> lastClubs(const std::vector<RaceRows>& races)
{
    QHash<QString, QString> clubs;
    for (const RaceRows& race : races)
        for (const RaceRider& rider : race.riders)
            clubs[rider.identity] = racedata::clubKey(rider.club);
    clubs.remove({}); // nobody knows who they are
    return clubs;
}

/// "C.C. Vallverd (Vallverd)": of these teams, which have no result in the race, those whose riders rode it for one
/// other club. Two may have left that club, where somebody still rides for it.
QStringList withRidersOfOtherClub(
    const std::vector<const TeamStanding*>& teams, const RaceRows& race, const QHash<QString, QString>& lastClubs)
{
    QSet<QString> remaining;
    std::map<std::pair<QString, QString>, std::vector<const RaceRider*>> changed;
    for (const RaceRider& rider : race.riders) {
        if (rider.result.outcome != Outcome::classified || !racedata::isTeam(rider.club))
            continue;
        const QString then = racedata::clubKey(rider.club), now = lastClubs.value(rider.identity, then);
        if (now == then)
            remaining.insert(then);
        else
            changed[{then, now}].push_back(&rider);
    }
    QStringList named;
    for (const auto& [clubs, riders] : changed) {
        if (riders.size() < (remaining.contains(clubs.first) ? 3 : 2))
            continue;
        for (const TeamStanding* team : teams)
            if (racedata::clubKey(team->club) == clubs.second)
                named.append(QString("%1 (%2)").arg(team->club, riders.front()->club));
    }
    return named;
}

/// Although it ranks teams, and riders have some.
bool givesTeamsNoPoints(const RaceRows& race)
{
    return race.givesPoints() && results::ByHand(race.record.modePuntsEquips) != results::ByHand::everything
        && std::ranges::any_of(race.teams, [](const racedata::Team& team) { return team.clasificacio > 0; })
        && std::ranges::all_of(race.teams, [](const racedata::Team& team) { return team.puntsChallenge == 0; });
}

/// Whoever wants points for riders alone hears it once.
bool lackScaleFromNowOn(const SeriesRows& rows, const QString& folder, int from)
{
    const auto race = std::ranges::find_if(rows.races, givesTeamsNoPoints);
    return rows.settings.isByPoints() && !rows.isOnTrack && race != rows.races.end()
        && race - rows.races.begin() + 1 >= from && setup::scaleTitles(folder, setup::ScalesOf::teams).isEmpty();
}

}

void demandClassified(SeriesRows& rows, int number, int from)
{
    const RaceRows& race = rows.races[size_t(number - 1)];
    if (std::ranges::none_of(race.riders, &RiderResult::isPlaced, &RaceRider::result))
        throw platform::Failure(text::raceNotClassified.with(number, race.name));
    QStringList remarks = {remarkOnOldClassification(rows, race)};
    if (rows.settings.isByPoints())
        remarks.prepend(race.givesPoints() ? remarkOnRaceWithoutFinish(rows, race, number < from)
                                           : remarkOnRaceWithoutPoints(rows, race, number < from));
    for (const QString& remark : remarks)
        if (!remark.isEmpty() && !rows.remarks.contains(remark)) // some say the same of several races
            rows.remarks.append(remark);
}

void remarkOnRiders(SeriesRows& rows, const Standings& standings)
{
    const auto isListed = [&](const RiderStanding& rider) { return isOfTheCup(rider, standings.settings); };
    if (!standings.riders.empty() && std::ranges::none_of(standings.riders, isListed))
        rows.remarks.append(text::nobodyIsMarked);
    if (rows.races.back().record.isStageRace()) // the races of a cup are ridden each for itself
        remarkOnRidingOnAfterLeaving(rows, standings.riders);
    // The number was entered because it was lower than that of the races. One may have been called off since.
    const auto races = int(rows.races.size());
    if (rows.settings.isByPoints() && !rows.isOnTrack && rows.races.back().record.provesPuntuables == races)
        rows.remarks.append(text::noResultIsDropped.with(races, rows.races.back().name));
}

void remarkOnTeams(SeriesRows& rows, const Standings& standings, const QString& folder, int from)
{
    if (lackScaleFromNowOn(rows, folder, from))
        rows.remarks.append(text::teamsNeedScale);
    const QHash<QString, QString> clubs = lastClubs(rows.races);
    QStringList named;
    for (size_t race = 0; race < rows.races.size(); ++race) {
        std::vector<const TeamStanding*> without;
        for (const TeamStanding& team : standings.teams)
            if (team.results[race].place == 0 && team.results[race].time == common::RaceTime())
                without.push_back(&team);
        if (without.size() < standings.teams.size()) // else it ranked none
            named += withRidersOfOtherClub(without, rows.races[race], clubs);
    }
    named.removeDuplicates();
    if (!named.isEmpty())
        rows.remarks.append(
            text::teamsLackRaceOfOtherClub.with(named.join(", "), text::canviarElNomUnClub, text::recomputeStandings));
}

}
