#include "sprints/scoring.h"

#include "racedata/ranking/sprint_points.h"

#include <algorithm>
#include <limits>

namespace sprints {

using racedata::Rider;

namespace {

using TieBreak = PointsRules::TieBreak;

/// Places that break no ties are not told.
void dropUncountedPlaces(std::vector<Rider>& riders, TieBreak rule)
{
    for (Rider& rider : riders) {
        if (rule == TieBreak::lastSprint)
            rider.Pllocs = 0;
        if (rule != TieBreak::firstAndSecondPlaces)
            rider.Sllocs = 0;
    }
}

common::Ordering::Key keyOf(racedata::Criterion criterion)
{
    using enum racedata::Criterion;
    switch (criterion) {
    case fewerLaps:
        return {"voltes"};
    case morePoints:
        return {"puntos", true};
    case moreFirsts:
        return {"Pllocs", true};
    case moreSeconds:
        return {"Sllocs", true};
    case earlierArrival:
        return {"arribada"};
    default:
        return {"dorsal"};
    }
}

std::vector<Rider> ranked(std::vector<Rider> riders, const Scoring& scoring)
{
    constexpr int last = std::numeric_limits<int>::max(); // who has not crossed the line stands behind those who have
    for (Rider& rider : riders)
        if (rider.arribada == 0)
            rider.arribada = last;
    common::Ordering order;
    QStringList compared;
    for (const racedata::Criterion criterion : scoring.rules.order()) {
        order.keys.push_back(keyOf(criterion));
        compared << order.keys.back().column;
    }
    order.keys.push_back(keyOf(racedata::Criterion::lowerBib));
    racedata::sortBy(riders, order);
    const auto level = racedata::columnsNamed<Rider>(compared);
    racedata::marcarExequo(riders, level);
    racedata::posarClassificacio(riders, level, scoring.tiedPoints);
    for (Rider& rider : riders)
        if (rider.arribada == last)
            rider.arribada = 0;
    return riders;
}

}

std::vector<Rider> faClasificacio(std::vector<Rider> riders, const Sprints& sprints, const Scoring& scoring)
{
    racedata::awardSprints(riders, sprints, scoring.scale);
    for (Rider& rider : riders) {
        rider.puntos += int(rider.puntsAdicionals) + scoring.rules.pointsOfLapsOf(rider);
        rider.voltes = rider.voltesP;
    }
    // Not from the first of the classification: where laps are points, he may have lost more of them than others.
    racedata::countFromFewest(riders);
    if (!scoring.isOnRoad) {
        for (Rider& rider : riders)
            rider.voltes -= rider.voltesG;
        dropUncountedPlaces(riders, scoring.rules.codiDesempat);
    }
    return ranked(std::move(riders), scoring);
}

}
