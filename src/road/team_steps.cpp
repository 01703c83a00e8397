#include "racedata/team_results.h"
#include "road/run_work.h"

/// The steps that rank the teams.
namespace road {

using racedata::Rider;
using racedata::Team;

namespace {

/// The team rules that a race can choose from, by their number.
enum TeamRule {
    byTimeOf3 = 1,
    byTimeOf3And2,
    byTimeOf2,
    byPlacesOf3,
    byPlacesOf3And2,
    byPlacesOf2,
    byPointsOfGroups,
    byTimesOfGroups,
    mountainRuns,
    schools,
    marathonCup,
};

int digit(const QString& text, int place)
{
    return text.mid(place, 1).toInt();
}

/// Who can score for a team, the best first.
std::vector<Rider> scoringRiders(const Work& work, const RaceAtWork& race)
{
    const common::RegistreCursa& record = work.settings.record;
    auto riders = work.riders.those([&](const Rider& r) {
        return r.retirat.isEmpty() && race.day->field.has(r) && racedata::hasTeam(r)
            && (record.puntuenMarcats != 1 || r.fecha == "*");
    });
    const bool byTime = record.tipusCompeticio == "VOLTES" || work.settings.series.normativaVoltes == 1;
    racedata::sortBy(
        riders, byTime ? common::Ordering::parse("tempstotal,centesimestotals,puntometro,dorsal") : race.rules.order);
    return riders;
}

std::vector<Team> enteredTeams(const Work& work, const RaceAtWork& race)
{
    const common::RegistreCursa& record = work.settings.record;
    const auto riders = work.riders.those(
        [&](const Rider& r) { return race.day->field.has(r) && (record.puntuenMarcats != 1 || r.fecha == "*"); });
    return racedata::equipsDe(riders, work.teams);
}

bool isPrologue(const common::RegistreCursa& record)
{
    return record.prolog == 1;
}

void clearPlaces(std::vector<Team>& teams)
{
    for (Team& team : teams) {
        team.clasificacio = 0;
        team.exequo.clear();
        team.diferencia.clear();
        team.Unitats.clear();
        team.premiClub = 0;
    }
}

/// Teams with enough riders in the classification, ranked by the sums of these riders.
std::vector<Team> rankedTeams(const std::vector<Team>& teams, const common::RegistreCursa& record)
{
    const int fewest = std::min(digit(record.codiEquips, 0), digit(record.codiEquips, 1));
    std::vector<Team> ranked;
    std::copy_if(teams.begin(), teams.end(), std::back_inserter(ranked),
        [&](const Team& team) { return team.numeroClas >= std::max(fewest, 1); });
    const bool byPlaces = record.modeEquips >= byPlacesOf3 && record.modeEquips <= byPlacesOf2;
    racedata::classificaEquips(ranked, common::Ordering::parse(record.ordreEquips),
        byPlaces ? QStringList{"puntometro", "primerClas"}
                 : QStringList{"temps", "centesimes", "puntometro", "primerClas"});
    if (!byPlaces)
        racedata::calculaDiferencies(ranked, &Team::temps, &Team::diferencia, &Team::Unitats);
    return ranked;
}

void keep(std::vector<Team>& teams, const std::vector<Team>& ranked)
{
    for (Team& team : teams)
        for (const Team& known : ranked)
            if (known.club == team.club)
                team = known;
}

}

void calculaClasEquips(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    if (record.senseClasEquips == 1)
        return;
    std::vector<Team> stored;
    for (RaceAtWork& race : work.races) {
        const common::RaceKind kind = race.day->kind;
        if (common::rules::isRelay.holdsFor(kind.type))
            return;
        // In a team time trial the teams have times of their own.
        std::vector<Team> teams = work.teams;
        if (!common::rules::teamsAreNotRanked.holdsFor(kind)) {
            teams = enteredTeams(work, race);
            const auto riders = isPrologue(record) ? std::vector<Rider>() : scoringRiders(work, race);
            racedata::sumaResultatsEquips(teams, riders, digit(record.codiEquips, 0));
        }
        clearPlaces(teams);
        if (!isPrologue(record)) {
            race.result.teams = rankedTeams(teams, record);
            keep(teams, race.result.teams);
        }
        if (race.day == &work.settings.races.front())
            stored = std::move(teams);
    }
    work.teams = std::move(stored);
}

}
