#include "challenge/computation/team_totals.h"

#include "challenge/computation/rider_totals.h"
#include "challenge/kind_rules.h"
#include "common/race/team_rule.h"
#include "racedata/clubs/same_club.h"
#include "racedata/ranking/team_results.h"
#include "results/scoring/race_scoring.h"

#include <QSet>

#include <cmath>

namespace challenge {

using common::RaceTime;
using racedata::Team;

namespace {

/// Where a race keeps the results of one team classification, and the settings how many riders must score in it.
struct TeamColumns {
    int Team::*clasificacio;
    QString Team::*temps;
    int Team::*centesimes;
    double Team::*puntometro;
    double Team::*punts;
    int Team::*numeroClas;
    int common::RegistreChallenge::*fewest;
};
constexpr TeamColumns firstColumns = {&Team::clasificacio, &Team::temps, &Team::centesimes, &Team::puntometro,
    &Team::puntsChallenge, &Team::numeroClas, &common::RegistreChallenge::equipsDada1};
constexpr TeamColumns secondColumns = {&Team::clasificacio2, &Team::temps2, &Team::centesimes2, &Team::puntometro2,
    &Team::puntsChallenge2, &Team::numeroClas2, &common::RegistreChallenge::equipsDada2};

double inTenths(double number)
{
    return std::round(number * 10) / 10;
}

/// Those that the classification has counted; where teams are ranked by groups of categories, only those with enough
/// scoring riders, or with points by hand.
std::vector<const Team*> teamsOf(const RaceRows& race, const TeamColumns& columns, int fewest)
{
    const auto rule = common::TeamRule(race.record.modeEquips);
    const bool byGroups = (common::isByGroups(rule) || rule == common::TeamRule::menAndWomen)
        && !rules::isTeamTimeTrial.holdsFor(race.kind);
    const auto isCounted = [&](const Team& team) {
        if (byGroups)
            return team.*columns.numeroClas >= fewest || team.*columns.punts != 0;
        return team.*columns.clasificacio > 0 || (team.numeroCorredors > 0 && racedata::isTeam(team.club));
    };
    std::vector<const Team*> teams;
    for (const Team& team : race.teams)
        if (isCounted(team))
            teams.push_back(&team);
    return teams;
}

TeamResult resultOf(const Team& team, const RaceRows& race, const TeamColumns& columns, bool byTime)
{
    const bool isRankedByPoints = common::TeamRule(race.record.modeEquips) == common::TeamRule::groupsByPoints;
    if (team.*columns.punts == 0 && (isRankedByPoints || team.*columns.clasificacio == 0))
        return {};
    TeamResult result;
    result.place = team.*columns.clasificacio;
    if (!byTime) {
        result.points = inTenths(team.*columns.punts);
        result.additionalPoints = team.puntsAdicionals;
        return result;
    }
    const bool isTripled = rules::isTeamTimeTrial.holdsFor(race.kind) && race.record.tempsEquipPerTres == 1;
    const qint64 seconds = RaceTime::storedOrZero(team.*columns.temps).seconds();
    result.time = RaceTime(seconds * 1000 * (isTripled ? 3 : 1));
    result.thousandths = team.*columns.centesimes;
    result.placeValue = inTenths(team.*columns.puntometro);
    return result;
}

/// One rider without a time leaves his team without one. It gets that of the last team, as such a rider does.
void timeThoseWithout(std::vector<TeamStanding>& teams, size_t race)
{
    RaceTime last;
    for (const TeamStanding& team : teams)
        last = std::max(last, team.results[race].time);
    for (TeamStanding& team : teams)
        if (TeamResult& result = team.results[race]; result.place > 0 && result.time == RaceTime())
            result.time = last;
}

/// Without a sum of places a team counts as the last.
void placeThoseWithout(std::vector<TeamStanding>& teams, size_t race, size_t teamsOfRace)
{
    for (TeamStanding& team : teams)
        if (double& value = team.results[race].placeValue; value == 0)
            value = double(teamsOfRace);
}

/// The row of a club, which joins now if it has none.
TeamStanding& standingOf(
    const QString& club, std::vector<TeamStanding>& teams, QHash<QString, size_t>& rowOf, size_t races)
{
    const QString key = racedata::clubKey(club);
    if (const auto row = rowOf.constFind(key); row != rowOf.constEnd())
        return teams[*row];
    rowOf.insert(key, teams.size());
    TeamStanding& joined = teams.emplace_back();
    joined.id = int(teams.size());
    joined.club = club;
    joined.results.resize(races);
    return joined;
}

void takeEntry(TeamStanding& standing, const Team& team)
{
    for (const auto field :
        {&Team::publicitat, &Team::nomDirector, &Team::cognomDirector, &Team::llicencia, &Team::mobilDirector})
        standing.*field = team.*field;
    standing.numeroCorredors = team.numeroCorredors;
}

/// A team that has joined and comes with too few riders, or none, loses points where the race says so and has not taken
/// them off itself.
void penalise(TeamResult& result, const RaceRows& race, TeamTable table, const common::RegistreChallenge& settings)
{
    const bool wasPenalisedThere
        = table == TeamTable::first && result.riders > 0 && results::penalisesTeams(race.record, race.kind);
    if (race.record.penalitzacioEquips == 1 && !wasPenalisedThere && result.points == 0
        && result.riders < settings.minCorredorsEquip)
        result.points = -settings.penalMinim;
}

void sum(TeamStanding& team, int teams, bool byTime)
{
    RaceTime time;
    for (const TeamResult& result : team.results) {
        time = time + result.time;
        team.centesimesTotals += result.thousandths;
        team.punts = inTenths(team.punts + result.points);
        team.puntometre = inTenths(team.puntometre + result.placeValue);
    }
    if (byTime)
        team.tempsTotal = time.text();
    team.llocs = countersOf(
        team.results, std::min(teams, lastCountedPlace + 1), [](const TeamResult& result) { return result.place; });
    team.ultimaClas = team.results.back().place > 0 ? team.results.back().place : noPlace;
}

/// A prologue gives teams no time, nor does a race that ranks none, or in which even those with a place have none.
bool hasTimeInEveryRace(const TeamStanding& team, const SeriesRows& rows)
{
    const auto ranksNoTeams = [](const RaceRows& race) { return race.record.senseClasEquips == 1; };
    for (size_t number = 0; number < rows.races.size(); ++number) {
        const TeamResult& result = team.results[number];
        const RaceRows& race = rows.races[number];
        if (result.time == RaceTime() && result.place == 0 && race.record.prolog != 1 && !ranksNoTeams(race))
            return false;
    }
    return !std::ranges::all_of(rows.races, ranksNoTeams);
}

bool hasTakenPartEnough(const TeamStanding& team, const SeriesRows& rows)
{
    const auto tookPart = std::ranges::count_if(
        team.results, [&](const TeamResult& result) { return result.hasCome(rows.settings.minCorredorsEquip); });
    return tookPart >= racesNeeded(rows.races.back().record.xifraRepte2, int(rows.races.size()));
}

QSet<QString> clubsWithThreeCupRiders(const SeriesRows& rows)
{
    constexpr int enough = 3;
    QHash<QString, QString> clubOfCupRider;
    QSet<QString> clubs;
    for (const RaceRows& race : rows.races) {
        for (const RaceRider& rider : race.riders)
            if (!rider.isMarkedForCup || rider.club.isEmpty())
                clubOfCupRider.remove(rider.identity);
            else if (!rider.identity.isEmpty())
                clubOfCupRider[rider.identity] = racedata::clubKey(rider.club);
        QHash<QString, int> ridersOfClub;
        for (const QString& club : std::as_const(clubOfCupRider))
            if (++ridersOfClub[club] == enough)
                clubs.insert(club);
    }
    return clubs;
}

}

std::vector<TeamStanding> calculaChallengeEquips(const SeriesRows& rows, TeamTable table)
{
    const TeamColumns& columns = table == TeamTable::first ? firstColumns : secondColumns;
    const bool byTime = rows.settings.isByTime();
    std::vector<TeamStanding> teams;
    QHash<QString, size_t> rowOf;
    std::vector<size_t> teamsOfRace;
    for (size_t number = 0; number < rows.races.size(); ++number) {
        const RaceRows& race = rows.races[number];
        const auto entered = teamsOf(race, columns, rows.settings.*columns.fewest);
        teamsOfRace.push_back(entered.size());
        for (const Team* team : entered) {
            TeamStanding& standing = standingOf(team->club, teams, rowOf, rows.races.size());
            takeEntry(standing, *team);
            standing.results[number] = resultOf(*team, race, columns, byTime);
            if (standing.results[number].place > 0)
                standing.numeroClas += team->*columns.numeroClas;
        }
        // Whoever came is known of all teams, whether they scored or not.
        for (const Team& team : race.teams)
            if (const auto row = rowOf.constFind(racedata::clubKey(team.club)); row != rowOf.constEnd())
                teams[*row].results[number].riders = std::min(team.numeroCorredors, 99);
        if (!byTime)
            for (TeamStanding& team : teams)
                penalise(team.results[number], race, table, rows.settings);
        else if (race.record.prolog != 1)
            timeThoseWithout(teams, number);
    }
    for (size_t race = 0; byTime && race < rows.races.size(); ++race)
        placeThoseWithout(teams, race, teamsOfRace[race]);
    for (TeamStanding& team : teams) {
        sum(team, int(teams.size()), byTime);
        if (byTime ? !hasTimeInEveryRace(team, rows) : table == TeamTable::first && !hasTakenPartEnough(team, rows))
            team.retirat = racedata::Status::withdrawn;
    }
    return teams;
}

void marcaEquipsCopa(std::vector<TeamStanding>& teams, const SeriesRows& rows)
{
    const QSet<QString> byRiders = rows.cupClubs ? QSet<QString>() : clubsWithThreeCupRiders(rows);
    for (TeamStanding& team : teams)
        if (rows.cupClubs ? rows.cupClubs->contains(racedata::clubKey(team.club))
                          : byRiders.contains(racedata::clubKey(team.club)))
            team.copa = "*";
}

}
