#include "track/results/arrivals.h"

#include "platform/failure.h"
#include "racedata/ranking/ranking.h"
#include "racedata/track/event_ranking.h"
#include "track/texts.h"

#include <algorithm>
#include <utility>

namespace track {

using racedata::Entrant;
using racedata::Status;

namespace {

bool isTied(const Entrant& finisher)
{
    return finisher.exequoArr == u'*';
}

/// Nobody shares his number.
bool isAlone(const Entrant& finisher, const std::vector<Entrant*>& finishers)
{
    return std::ranges::count(finishers, finisher.arribada, &Entrant::arribada) == 1;
}

void join(const std::vector<Entrant*>& finishers, const Entrant& one, const Entrant& other)
{
    const int number = other.arribada;
    for (Entrant* finisher : finishers)
        if (finisher->arribada == number)
            finisher->arribada = one.arribada;
}

/// Where `rider` stood the neighbours meet: two dead heats stay two, but whoever is marked and left alone by him, who
/// may have been put between them by mistake, joins them.
void closeGapOf(const std::vector<Entrant*>& finishers, const Entrant& rider)
{
    const auto own = std::ranges::find(finishers, &rider);
    if (own == finishers.end() || own == finishers.begin() || own + 1 == finishers.end())
        return;
    const Entrant& before = **(own - 1);
    const Entrant& after = **(own + 1);
    if (isTied(before) && isTied(after) && (isAlone(before, finishers) || isAlone(after, finishers)))
        join(finishers, before, after);
}

/// The order in which they are entered says nothing of them.
bool hasPlaceOfRounds(const Entrant& finisher)
{
    return finisher.arribada == 0 && !finisher.VictoriesVelo.isEmpty();
}

/// Marked neighbours with one number have crossed together. Who has his place from the rounds of a tournament has no
/// number, and gets none: it would part him from those he is tied with. Behind somebody who is put in front of them
/// they share one.
void numeraArribades(std::vector<Entrant*> finishers, const Entrant* newcomer = nullptr)
{
    const auto isOfRounds = [&](const Entrant* each) { return each->arribada == 0 && each != newcomer; };
    finishers.erase(finishers.begin(), std::ranges::find_if_not(finishers, isOfRounds));
    if (std::ranges::count_if(finishers, isOfRounds) > 1)
        for (Entrant* each : finishers)
            if (each != newcomer && hasPlaceOfRounds(*each)) // where times decide they are not tied
                each->exequoArr = "*";
    const auto together = [&](size_t before, size_t after) {
        const Entrant& a = *finishers[before];
        const Entrant& b = *finishers[after];
        return isTied(a) && isTied(b) && a.arribada == b.arribada;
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
    closeGapOf(finishers, rider);
    std::erase(finishers, &rider);
    rider.retirat = Status::arrived;
    rider.exequoArr.clear();
    const auto isOfRounds = [](const Entrant* each) { return hasPlaceOfRounds(*each); };
    if (!position && isOfRounds(&rider) && std::ranges::any_of(finishers, isOfRounds)) {
        finishers.insert(finishers.begin(), &rider);
        return numeraArribades(finishers);
    }
    const int last = int(finishers.size()) + 1;
    finishers.insert(finishers.begin() + (std::clamp(position.value_or(last), 1, last) - 1), &rider);
    numeraArribades(finishers, &rider);
}

void commutaExequoArribada(Entrants& entrants, Entrant& rider)
{
    std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    if (std::ranges::find(finishers, &rider) == finishers.end()) // another computer has just taken his finish away
        return;
    rider.exequoArr = isTied(rider) ? "" : "*";
    // Who has another time does not stand between two with the same, though he was entered between them.
    std::vector<Entrant*> withHisTime = finishers;
    std::erase_if(withHisTime,
        [&](const Entrant* each) { return each != &rider && (!each->time() || each->time() != rider.time()); });
    for (const std::vector<Entrant*>& row : {finishers, withHisTime}) {
        const auto own = std::ranges::find(row, &rider);
        if (isTied(rider) && own != row.begin() && isTied(**(own - 1)))
            join(finishers, **(own - 1), rider);
        if (isTied(rider) && own + 1 != row.end() && isTied(**(own + 1)))
            join(finishers, rider, **(own + 1));
    }
    std::ranges::stable_sort(finishers, {}, &Entrant::arribada);
    numeraArribades(finishers);
}

std::vector<int> tiedWithNobody(Entrants entrants)
{
    const std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    std::vector<int> bibs;
    for (const Entrant* finisher : finishers)
        if (isTied(*finisher) && isAlone(*finisher, finishers))
            bibs.push_back(finisher->dorsal);
    return bibs;
}

void esborraResultat(
    Entrants& entrants, Entrant& rider, const racedata::PointsRules& rules, const racedata::Sprints& sprints)
{
    closeGapOf(racedata::finishersOf(entrants), rider);
    if (rider.retirat != Status::withdrawn)
        rider.retirat = Status::notArrived;
    rider.clasificacio = rider.arribada = rider.centesimes = 0;
    rider.exequo = rider.exequoArr = rider.temps = QString();
    rider.puntos -= int(std::exchange(rider.puntsAdicionals, 0));
    if (sprints.esprintsEntrats == 0)
        posaVoltes(rider, 0, rules);
    numeraArribades(racedata::finishersOf(entrants));
}

int wonPoints(const Entrant& rider, const racedata::PointsRules& rules)
{
    return rider.puntos - rules.pointsOfLapsOf(rider);
}

void posaPunts(Entrant& rider, int points, const racedata::PointsRules& rules)
{
    if (points < 0 && rules.pointsOfLapsOf(rider) < 0)
        throw platform::Failure(text::lapsAreTakenOff.with(points));
    const int more = points - wonPoints(rider, rules);
    rider.puntos += more;
    rider.puntsAdicionals += more;
}

void posaVoltes(Entrant& rider, int behind, const racedata::PointsRules& rules)
{
    const int before = std::exchange(rider.voltes, behind);
    rider.puntos += rules.pointsOfLaps(behind - before);
    rider.voltesP += std::max(0, behind) - std::max(0, before);
    rider.voltesG += std::max(0, -behind) - std::max(0, -before);
}

Entrants carregaPendents(const Entrants& entrants, const racedata::Discipline& discipline)
{
    Entrants waiting;
    std::copy_if(entrants.begin(), entrants.end(), std::back_inserter(waiting), [&](const Entrant& each) {
        return each.retirat == Status::withdrawn ? !discipline.isRiddenForPoints() : !each.hasResult();
    });
    std::ranges::stable_sort(waiting, {}, &Entrant::dorsal);
    return waiting;
}

bool lacksTime(const Entrant& finisher, const racedata::Discipline& discipline)
{
    return discipline.isDecidedByTimes() && !finisher.time();
}

}
