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

std::vector<Rider> ranked(std::vector<Rider> riders, const Scoring& scoring)
{
    constexpr int last = std::numeric_limits<int>::max(); // who has not crossed the line stands behind those who have
    for (Rider& rider : riders)
        if (rider.arribada == 0)
            rider.arribada = last;
    // A lap that has cost its points parts nobody a second time.
    QString order = scoring.lapsArePoints() ? "[puntos] DESC" : "voltes,[puntos] DESC";
    QStringList compared = {"arribada", "puntos"};
    if (!scoring.lapsArePoints())
        compared << "voltes";
    for (const auto& [places, firstRule] :
        {std::pair{"Pllocs", TieBreak::firstPlaces}, {"Sllocs", TieBreak::firstAndSecondPlaces}})
        if (scoring.rules.codiDesempat >= firstRule) {
            order += QString(",[%1] DESC").arg(places);
            compared << places;
        }
    racedata::sortBy(riders, common::Ordering::parse(order + ",arribada,dorsal"));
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
    const bool lapsArePoints = scoring.lapsArePoints();
    racedata::awardSprints(riders, sprints, scoring.scale);
    for (Rider& rider : riders) {
        rider.puntos += int(rider.puntsAdicionals);
        rider.voltes = rider.voltesP;
        if (lapsArePoints)
            rider.puntos += PointsRules::pointsOfLap * (rider.voltesG - rider.voltesP);
        else if (!scoring.isOnRoad)
            rider.voltes -= rider.voltesG; // gained while laps were worth points
    }
    if (!scoring.isOnRoad)
        dropUncountedPlaces(riders, scoring.rules.codiDesempat);
    return ranked(std::move(riders), scoring);
}

std::vector<Rider> rankedAsTyped(std::vector<Rider> riders, const Scoring& scoring)
{
    for (Rider& rider : riders)
        rider.voltesP = rider.voltes;
    return ranked(std::move(riders), scoring);
}

}
