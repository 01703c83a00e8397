#include "results/run/team_scores.h"

#include "common/values/times.h"
#include "racedata/clubs/same_club.h"

#include <map>

namespace results {

using common::RaceTime;
using racedata::clubKey;
using racedata::Rider;
using racedata::Team;
using setup::TeamGroups;

const TeamColumns& columnsOf(TeamRanking ranking)
{
    static const TeamColumns first = {&Team::clasificacio, &Team::puntsChallenge, &Team::puntometro, &Team::primerClas,
        &Team::numeroClas, &Team::temps, &Team::centesimes};
    static const TeamColumns second = {&Team::clasificacio2, &Team::puntsChallenge2, &Team::puntometro2,
        &Team::primerClas2, &Team::numeroClas2, &Team::temps2, &Team::centesimes2};
    return ranking == TeamRanking::second ? second : first;
}

namespace {

using RidersOfTeams = std::map<QString, std::vector<const Rider*>>;

RidersOfTeams byTeam(const std::vector<Rider>& riders)
{
    RidersOfTeams teams;
    for (const Rider& rider : riders)
        teams[clubKey(rider.club)].push_back(&rider);
    return teams;
}

int countIn(const std::vector<const Rider*>& riders, const TeamGroups::Group& group)
{
    return int(std::count_if(
        riders.begin(), riders.end(), [&](const Rider* rider) { return group.categories.contains(rider->categoria); }));
}

/// The first ones of a group, as many as can score in it.
std::vector<const Rider*> scorersOf(const std::vector<const Rider*>& riders, const TeamGroups::Group& group)
{
    std::vector<const Rider*> scorers;
    for (const Rider* rider : riders)
        if (int(scorers.size()) < group.corredors && group.categories.contains(rider->categoria))
            scorers.push_back(rider);
    return scorers;
}

bool isRanked(const Team& team, int scored, const TeamGroups::Classification& groups)
{
    return team.numeroCorredors >= groups.minimInscrits && scored >= std::max(groups.puntuen, 1);
}

/// The place by which a rider scores, and what he brings.
TeamScore::Scorer scorer(const Rider& rider, const TeamGroups::Group& group, const ScoreRules& rules)
{
    const bool scratch = group.points == TeamGroups::Points::scratch;
    TeamScore::Scorer result;
    result.rider = rider;
    result.place = !scratch                                           ? rider.clasChallengeCat
        : rules.ranking == TeamRanking::second && rules.perPuntometre ? rider.clasificacio
                                                                      : rider.clasChallenge;
    const double brought = rules.perPuntometre ? result.place
        : scratch                              ? rider.puntsChallenge
                                               : rider.puntsChallengeCat;
    result.points = brought / std::max(group.divisor, 1);
    return result;
}

/// In the first classification the best place is one among the men.
bool setsFirstPlace(const Rider& rider, const ScoreRules& rules)
{
    return rules.ranking == TeamRanking::second || rider.categoria == "ELITE" || rider.categoria == "SUB23";
}

}

std::vector<TeamScore> calculaClassificacioEquips(
    const std::vector<Team>& teams, const std::vector<Rider>& riders, const ScoreRules& rules)
{
    const TeamColumns& columns = columnsOf(rules.ranking);
    const std::vector<TeamGroups::Group>& groups = rules.groups.grups;
    RidersOfTeams ridersOf = byTeam(riders);
    std::vector<TeamScore> scores;
    for (const Team& team : teams) {
        TeamScore score;
        score.team = team;
        double points = 0;
        int counted = 0;
        int best = 0;
        const auto& own = ridersOf[clubKey(team.club)];
        score.unlisted = groups.size() == 1 && countIn(own, groups.front()) < rules.groups.puntuen;
        for (const TeamGroups::Group& group : groups) {
            const auto scorers = scorersOf(own, group);
            counted += int(scorers.size());
            if (!scorers.empty() && setsFirstPlace(*scorers.front(), rules)
                && (best == 0 || scorers.front()->clasificacio < best))
                best = scorers.front()->clasificacio;
            if (group.points != TeamGroups::Points::none)
                for (const Rider* rider : scorers) {
                    score.scorers.push_back(scorer(*rider, group, rules));
                    points += score.scorers.back().points;
                }
        }
        score.ranked = isRanked(team, counted, rules.groups);
        score.team.*columns.puntsChallenge = score.ranked ? points : 0;
        score.team.*columns.puntometro = score.team.*columns.puntsChallenge;
        score.team.*columns.primerClas = best;
        score.team.*columns.numeroClas = counted;
        score.team.*columns.temps = "00:00:00";
        scores.push_back(std::move(score));
    }
    return scores;
}

std::vector<TeamScore> calculaClassificacioEquipsTemps(
    const std::vector<Team>& teams, const std::vector<Rider>& riders, const ScoreRules& rules)
{
    const TeamColumns& columns = columnsOf(rules.ranking);
    std::vector<Rider> timed;
    std::copy_if(riders.begin(), riders.end(), std::back_inserter(timed),
        [](const Rider& rider) { return !rider.temps.isEmpty() && RaceTime::stored(rider.temps); });
    RidersOfTeams ridersOf = byTeam(timed);
    std::vector<TeamScore> scores;
    for (const Team& team : teams) {
        TeamScore score;
        score.team = team;
        RaceTime time;
        double places = 0;
        int best = 0;
        for (const TeamGroups::Group& group : rules.groups.grups) {
            const auto scorers = scorersOf(ridersOf[clubKey(team.club)], group);
            if (&group == &rules.groups.grups.front() && !scorers.empty())
                best = scorers.front()->clasificacio;
            for (const Rider* rider : scorers) {
                score.scorers.push_back({*rider, rider->clasificacio, 0});
                time = time + *RaceTime::stored(rider->temps);
                places += rider->clasificacio;
            }
        }
        const int counted = int(score.scorers.size());
        score.ranked = isRanked(team, counted, rules.groups);
        score.team.*columns.temps = time.text();
        score.team.*columns.centesimes = 0;
        score.team.*columns.puntometro = places;
        score.team.*columns.primerClas = best;
        score.team.*columns.numeroClas = counted;
        scores.push_back(std::move(score));
    }
    return scores;
}

QString scorersFile(int race, TeamRanking ranking)
{
    return QString::number(race).rightJustified(3, u'0')
        + (ranking == TeamRanking::second ? "Equipos-2.txt" : "Equipos.txt");
}

}
