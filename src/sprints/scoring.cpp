#include "sprints/scoring.h"

#include <algorithm>
#include <limits>
#include <unordered_map>

namespace sprints {

using racedata::Rider;

namespace {

using TieBreak = PointsRules::TieBreak;

void awardSprints(std::vector<Rider>& riders, const Sprints& sprints, const Scoring& scoring)
{
    std::unordered_multimap<int, Rider*> byBib;
    for (Rider& rider : riders)
        if (rider.dorsal != 0)
            byBib.emplace(rider.dorsal, &rider);

    const TieBreak counted = scoring.countsEveryPlace ? TieBreak::firstAndSecondPlaces : scoring.rules.codiDesempat;
    for (int number = 1; number <= sprints.numEsprints(); ++number)
        for (int place = 1; const int dorsal : sprints.esprints[size_t(number - 1)].value_or(Sprint{})) {
            for (auto [found, end] = byBib.equal_range(dorsal); found != end; ++found) {
                Rider& rider = *found->second;
                rider.puntos += scoring.scale.of(place) * sprints.weightOf(number);
                rider.Pllocs += place == 1 && counted != TieBreak::lastSprint;
                rider.Sllocs += place == 2 && counted == TieBreak::firstAndSecondPlaces;
            }
            ++place;
        }
}

std::vector<Rider> ranked(std::vector<Rider> riders, const Scoring& scoring)
{
    constexpr int last = std::numeric_limits<int>::max(); // who has not crossed the line stands behind those who have
    for (Rider& rider : riders)
        if (rider.arribada == 0)
            rider.arribada = last;
    QString order = scoring.lapsArePoints() ? "[puntos] DESC,voltesP" : "voltesP,[puntos] DESC";
    QStringList compared = {"voltesP", "arribada", "puntos"};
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
    for (Rider& rider : riders) {
        rider.puntos = int(rider.puntsAdicionals);
        if (lapsArePoints)
            rider.puntos += PointsRules::pointsOfLap * (rider.voltesG - rider.voltesP);
        rider.Pllocs = rider.Sllocs = rider.Tllocs = 0;
    }
    awardSprints(riders, sprints, scoring);
    return ranked(std::move(riders), scoring);
}

std::vector<Rider> rankedAsTyped(std::vector<Rider> riders, const Scoring& scoring)
{
    for (Rider& rider : riders)
        rider.voltesP = rider.voltes;
    return ranked(std::move(riders), scoring);
}

}
