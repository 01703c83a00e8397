#include "racedata/ranking/team_results.h"
#include "results/run/teams_at_work.h"
#include "results/texts.h"

/// The rule that ranks teams by groups of categories.
namespace results {

using common::TeamRule;
using racedata::Rider;
using racedata::Team;

namespace {

/// Of a day on which categories ride in several races the first classification takes the first
/// race, the second one all of them.
std::vector<Rider> ridersForGroups(const Work& work, TeamRanking ranking)
{
    const RaceAtWork& first = work.races.front();
    auto riders = work.riders.those([&](const Rider& r) {
        return r.retirat == racedata::Status::arrived && scoresForTeam(r, work.settings.record)
            && (ranking == TeamRanking::second || first.day->field.race == 0 || r.numCursa == first.day->field.race);
    });
    racedata::sortBy(riders, first.rules.order);
    // Who rides another distance has a place of his own there. Those without one stay behind.
    std::ranges::stable_sort(riders, {}, [](const Rider& r) { return std::pair(r.clasificacio == 0, r.clasificacio); });
    return riders;
}

/// Those with enough riders on the list for one of the classifications, and those with points by hand.
std::vector<Team> teamsToScore(std::vector<Team> teams, const setup::TeamGroups& groups)
{
    const int fewest = groups.segona && groups.segona->minimInscrits > 0
        ? std::min(groups.primera.minimInscrits, groups.segona->minimInscrits)
        : groups.primera.minimInscrits;
    std::erase_if(
        teams, [fewest](const Team& team) { return team.numeroCorredors < fewest && team.puntsAdicionals == 0; });
    return teams;
}

/// Gives places to the teams that have enough riders, and puts them in front.
void rankScores(std::vector<TeamScore>& scores, const QString& order, int Team::*place)
{
    const auto unranked
        = std::stable_partition(scores.begin(), scores.end(), [](const TeamScore& score) { return score.ranked; });
    std::vector<Team> ranked;
    for (auto score = scores.begin(); score != unranked; ++score)
        ranked.push_back(score->team);
    racedata::classificaEquips(ranked, common::Ordering::parse(order), place);
    const auto placeOf = [&](const TeamScore& score) { return teamOf(ranked, score.team.club) - ranked.data(); };
    std::sort(
        scores.begin(), unranked, [&](const TeamScore& a, const TeamScore& b) { return placeOf(a) < placeOf(b); });
    for (auto score = scores.begin(); score != unranked; ++score)
        score->team = ranked[size_t(placeOf(*score))];
}

/// One of the two classifications by groups; the teams that it ranks.
std::vector<Team> rankByGroups(Work& work, std::vector<Team>& teams, const ScoreRules& rules, Brought brought)
{
    const bool byTime = brought == Brought::times;
    const QString two = rules.ranking == TeamRanking::second ? "2" : "";
    const auto riders = ridersForGroups(work, rules.ranking);
    std::vector<TeamScore> scores = byTime ? calculaClassificacioEquipsTemps(teams,
                                        overWholeDistance(work, work.races.front(), riders, &Rider::temps), rules)
                                           : calculaClassificacioEquips(teams, riders, rules);
    if (!byTime && rules.ranking == TeamRanking::first)
        for (TeamScore& score : scores)
            addPointsByHand(work.settings, score.team);
    // The least sum wins only among teams with as many riders.
    const QString mostRiders = "numeroClas" + two + " DESC,";
    const QString first = byTime ? mostRiders + "temps" + two
        : rules.perPuntometre    ? mostRiders + "puntsChallenge" + two
                                 : "puntsChallenge" + two + " DESC";
    rankScores(scores, first + ",primerClas" + two + (byTime ? ",puntometro" + two : ""),
        columnsOf(rules.ranking).clasificacio);
    std::vector<Team> ranked;
    for (TeamScore& score : scores) {
        if (score.ranked)
            ranked.push_back(score.team);
        *teamOf(teams, score.team.club) = score.team;
    }
    clearOfUnranked(teams, rules.ranking);
    const auto lines = byTime ? timesLines : pointsLines;
    const RunSettings& settings = work.settings;
    addTexts(work, lines(scores, rules, settings.record, settings.titles, settings.language), rules.ranking);
    return ranked;
}

/// The second classification, where the race has one. In a race by itself riders score within its own groups; they keep
/// what those of the first have given them.
std::vector<Team> rankSecond(Work& work, std::vector<Team>& teams, const setup::TeamGroups& groups, Brought brought)
{
    if (!groups.segona) {
        withoutScorers(work, TeamRanking::second);
        return {};
    }
    const RidersAtWork scoredInFirst = work.riders;
    if (brought == Brought::points && work.settings.record.isOneDay())
        puntsPerGrups(work, *groups.segona, groups.perPuntometre);
    std::vector<Team> ranked
        = rankByGroups(work, teams, {*groups.segona, TeamRanking::second, groups.perPuntometre}, brought);
    work.riders = scoredInFirst;
    return ranked;
}

/// Whose riders bring nothing, as the series gives no points of the kind that their group takes.
QString groupsWithoutPoints(const setup::TeamGroups& groups, const common::RegistreChallenge& series)
{
    using enum setup::TeamGroups::Points;
    QStringList without;
    const auto collect = [&](const setup::TeamGroups::Classification& classification) {
        for (const setup::TeamGroups::Group& group : classification.grups)
            if ((group.points == scratch && !series.scoresInGeneral() && !series.scoresByGroups())
                || (group.points == category && !series.scoresByCategories()))
                without.append(group.categories.codes().join(", "));
    };
    collect(groups.primera);
    if (groups.segona)
        collect(*groups.segona);
    without.removeDuplicates();
    return without.join("; ");
}

/// What the race's rule fails to bring the teams in the series, which adds up either times or points.
void remarkOnSeries(Work& work, const setup::TeamGroups& groups, bool byTime)
{
    const RunSettings& settings = work.settings;
    if (!settings.isInSeries())
        return;
    if (byTime == settings.isSeriesByPoints()) {
        const auto kind
            = setup::kindOf(TeamRule(settings.record.modeEquips), setup::teamKinds(work.races.front().day->occasion));
        work.remarks.append(text::teamRuleBringsNothing.with(kind.caption.trimmed()));
    } else if (const QString without = groupsWithoutPoints(groups, settings.series); !byTime && !without.isEmpty()) {
        work.remarks.append(text::teamGroupsWithoutPoints.with(without));
    }
}

}

void rankTeamsByGroups(Work& work, Brought brought)
{
    if (!work.settings.teamGroups) {
        work.remarks.append(text::noTeamGroups);
        return;
    }
    const bool byTime = brought == Brought::times;
    setup::TeamGroups groups = *work.settings.teamGroups;
    remarkOnSeries(work, groups, byTime);
    // The series would put the team with most of them in front.
    if (!byTime && work.settings.isSeriesByPoints() && std::exchange(groups.perPuntometre, false))
        work.remarks.append(text::teamPlacesNotForSeries);
    const common::RegistreCursa& record = work.settings.record;
    // Popular riders make no team large enough, unless they are ranked alone.
    const QString counted = record.competicio == "P" ? "P" : "C";
    std::vector<Team> all = clubsOf(work, [&](const Rider& r) {
        return record.puntuenMarcats == 1 ? scoresForTeam(r, record) : r.competicion == counted;
    });
    std::vector<Team> teams = teamsToScore(all, groups);
    const std::vector<Team> second = rankSecond(work, teams, groups, brought);
    std::vector<Team> first
        = rankByGroups(work, teams, {groups.primera, TeamRanking::first, groups.perPuntometre}, brought);
    pay(work, first);
    keep(teams, first);
    for (RaceAtWork& race : work.races) {
        race.result.teams = first;
        race.result.secondTeams = second;
    }
    // The series also wants to know of the others how many riders came.
    keep(all, teams);
    work.teams = std::move(all);
}

}
