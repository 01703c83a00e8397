#include "results/run/teams_at_work.h"

#include "platform/files/paths.h"
#include "racedata/clubs/same_club.h"
#include "racedata/ranking/distances.h"
#include "racedata/ranking/team_results.h"
#include "results/prizes.h"

namespace results {

using racedata::Rider;
using racedata::Team;

bool scoresForTeam(const Rider& rider, const common::RegistreCursa& record)
{
    return racedata::hasTeam(rider) && (record.puntuenMarcats != 1 || rider.isMarkedForTeam());
}

std::vector<Rider> overWholeDistance(
    const Work& work, const RaceAtWork& race, std::vector<Rider> riders, QString Rider::*column)
{
    using Times = racedata::Distances::Times;
    const racedata::Distances distances(work.settings.record, race.day->kind);
    std::vector<racedata::RiddenTime> ridden;
    for (const Rider& rider : riders)
        ridden.push_back({distances.groupOf(rider), rider.voltes, common::RaceTime::storedOrZero(rider.*column)});
    const auto times
        = distances.overWholeDistance(ridden, column == &Rider::tempsTotal ? Times::totals : Times::ridden);
    for (size_t i = 0; i < riders.size(); ++i)
        if (riders[i].voltes > 0 && common::RaceTime::stored(riders[i].*column))
            riders[i].*column = times[i].text();
    return riders;
}

void clearResults(std::vector<Team>& teams)
{
    for (Team& team : teams) {
        team.clasificacio = team.clasificacio2 = 0;
        team.exequo.clear();
        team.diferencia.clear();
        team.Unitats.clear();
        team.premiClub = team.puntsChallenge2 = 0;
    }
}

void clearPoints(std::vector<Team>& teams)
{
    for (Team& team : teams)
        team.puntsChallenge = 0;
}

void clearOfUnranked(std::vector<Team>& teams, TeamRanking ranking)
{
    const TeamColumns& columns = columnsOf(ranking);
    for (Team& team : teams)
        if (team.*columns.clasificacio == 0) {
            team.*columns.temps = common::RaceTime().text();
            team.*columns.centesimes = team.*columns.numeroClas = team.*columns.primerClas = 0;
            team.*columns.puntometro = 0;
        }
}

std::vector<Team> clubsOf(const Work& work, const std::function<bool(const Rider&)>& counts)
{
    std::vector<Team> clubs = racedata::equipsDe(work.riders.all(), counts, work.teams);
    clearResults(clubs);
    clearPoints(clubs);
    for (const auto ranking : {TeamRanking::first, TeamRanking::second})
        clearOfUnranked(clubs, ranking);
    return clubs;
}

Team* teamOf(std::vector<Team>& teams, const QString& club)
{
    const auto team
        = std::find_if(teams.begin(), teams.end(), [&](const Team& t) { return racedata::sameClub(t.club, club); });
    return team == teams.end() ? nullptr : &*team;
}

void keep(std::vector<Team>& teams, const std::vector<Team>& known)
{
    for (const Team& one : known)
        if (Team* team = teamOf(teams, one.club))
            *team = one;
}

void pay(Work& work, std::vector<Team>& ranked)
{
    const auto scale = work.prizeScale("Equipos");
    if (!scale || scale->places.empty() || !paysPrizes(work.settings.record))
        return;
    std::vector<int> places;
    for (const Team& team : ranked)
        places.push_back(team.clasificacio);
    const std::vector<double> prizes = prizesOf(*scale, places);
    for (size_t i = 0; i < ranked.size(); ++i)
        ranked[i].premiClub = prizes[i];
}

void addPointsByHand(const RunSettings& settings, Team& team)
{
    if (!settings.isSeriesByPoints())
        return;
    if (settings.scoring.teamsByHand == ByHand::everything)
        team.puntsChallenge = 0;
    team.puntsChallenge += team.puntsAdicionals;
    team.puntometro = team.puntsChallenge;
}

namespace {

QString scorersPath(const Work& work, TeamRanking ranking)
{
    return platform::joined(work.settings.seriesFolder, scorersFile(work.settings.record.numEtapa, ranking));
}

}

void withoutScorers(Work& work, TeamRanking ranking)
{
    if (work.settings.isInSeries())
        for (RaceAtWork& race : work.races)
            race.result.texts.push_back({scorersPath(work, ranking), {}});
}

void addTexts(Work& work, const ScoreLines& lines, TeamRanking ranking)
{
    const QString end = ranking == TeamRanking::second ? "-2.txt" : ".txt";
    for (RaceAtWork& race : work.races) {
        race.result.texts.push_back(
            {platform::joined(work.settings.printFolder, "Clasificacion-Equipos-BTT" + end), lines.report});
        if (work.settings.isInSeries())
            race.result.texts.push_back({scorersPath(work, ranking), lines.series});
    }
}

}
