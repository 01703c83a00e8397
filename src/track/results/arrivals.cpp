#include "track/results/arrivals.h"

#include "racedata/ranking/ranking.h"
#include "racedata/track/event_ranking.h"
#include "sprints/scoring.h"

#include <algorithm>
#include <map>
#include <utility>

namespace track {

using racedata::Entrant;
using racedata::Status;

namespace {

bool isTied(const Entrant& finisher)
{
    return finisher.exequoArr == u'*';
}

/// Two dead heats stay two when nobody stands between them any more. Whoever is marked and shares his number with
/// nobody, be it that somebody was put between them by mistake, joins his neighbours.
void numeraArribades(const std::vector<Entrant*>& finishers)
{
    std::map<int, int> tied; // how many, by their number so far
    for (const Entrant* finisher : finishers)
        tied[finisher->arribada] += isTied(*finisher);
    const auto together = [&](size_t before, size_t after) {
        const Entrant& a = *finishers[before];
        const Entrant& b = *finishers[after];
        return isTied(a) && isTied(b) && (a.arribada == b.arribada || tied[a.arribada] == 1 || tied[b.arribada] == 1);
    };
    racedata::eachGroup(finishers.size(), together, [&](size_t first, size_t last) {
        for (size_t i = first; i <= last; ++i) {
            finishers[i]->arribada = int(first + 1);
            finishers[i]->orden2 = int(i + 1); // a dead heat that is taken back leaves them as they were
        }
    });
}

}

void posaArribada(Entrants& entrants, Entrant& rider, std::optional<int> position)
{
    std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    std::erase(finishers, &rider);
    const int last = int(finishers.size()) + 1;
    finishers.insert(finishers.begin() + (std::clamp(position.value_or(last), 1, last) - 1), &rider);
    rider.retirat = Status::arrived;
    rider.exequoArr.clear();
    numeraArribades(finishers);
}

void commutaExequoArribada(Entrants& entrants, Entrant& rider)
{
    rider.exequoArr = isTied(rider) ? "" : "*";
    numeraArribades(racedata::finishersOf(entrants));
}

void esborraResultat(Entrants& entrants, Entrant& rider, const racedata::Discipline& discipline)
{
    if (rider.retirat != Status::withdrawn)
        rider.retirat = Status::notArrived;
    rider.clasificacio = rider.arribada = rider.centesimes = 0;
    rider.exequo = rider.exequoArr = rider.temps = QString();
    if (!discipline.isRiddenForPoints())
        rider.voltes = 0;
    numeraArribades(racedata::finishersOf(entrants));
}

void posaPunts(Entrants& entrants, Entrant& rider, int points, const racedata::Sprints& sprints)
{
    if (sprints::hasScores(entrants, sprints))
        rider.puntsAdicionals += points - rider.puntos;
    rider.puntos = points;
}

void posaVoltes(Entrants& entrants, Entrant& rider, int behind, const racedata::PointsRules& rules,
    const racedata::Sprints& sprints)
{
    const int more = behind - std::exchange(rider.voltes, behind);
    if (!sprints::hasScores(entrants, sprints))
        return;
    if (rules.codiVoltes == racedata::PointsRules::Laps::areWorthPoints)
        rider.puntos -= racedata::PointsRules::pointsOfLap * more;
    // Who gets back more laps than he has lost has gained the rest.
    const int lost = rider.voltesP + more;
    rider.voltesP = std::max(0, lost);
    rider.voltesG += rider.voltesP - lost;
}

bool lacksArrival(const common::Race& race, const racedata::TrackEvent& event)
{
    if (racedata::llegeixEsprints(race.file(racedata::sprintFileOf(event.clau))).esprintsEntrats == 0)
        return false;
    Entrants entrants = racedata::readEntrants(race.database(), event.clau);
    return racedata::finishersOf(entrants).empty();
}

Entrants carregaPendents(const Entrants& entrants, const racedata::Discipline& discipline)
{
    Entrants waiting;
    std::copy_if(entrants.begin(), entrants.end(), std::back_inserter(waiting), [&](const Entrant& each) {
        return each.retirat == Status::withdrawn ? !discipline.isRiddenForPoints() : !each.hasResult();
    });
    std::stable_sort(
        waiting.begin(), waiting.end(), [](const Entrant& a, const Entrant& b) { return a.dorsal < b.dorsal; });
    return waiting;
}

}
