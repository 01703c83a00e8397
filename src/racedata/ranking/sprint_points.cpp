#include "racedata/ranking/sprint_points.h"

#include <algorithm>
#include <unordered_map>

namespace racedata {

void awardSprints(std::vector<Rider>& riders, const Sprints& sprints, const common::PointsScale& scale)
{
    std::unordered_multimap<int, Rider*> byBib;
    for (Rider& rider : riders) {
        rider.puntos = rider.Pllocs = rider.Sllocs = rider.Tllocs = 0;
        if (rider.dorsal != 0)
            byBib.emplace(rider.dorsal, &rider);
    }

    for (int number = 1; number <= sprints.numEsprints(); ++number)
        for (int place = 1; const int dorsal : sprints.esprints[size_t(number - 1)].value_or(Sprint{})) {
            for (auto [found, end] = byBib.equal_range(dorsal); found != end; ++found) {
                Rider& rider = *found->second;
                rider.puntos += scale.of(place) * sprints.weightOf(number);
                rider.Pllocs += place == 1;
                rider.Sllocs += place == 2;
            }
            ++place;
        }
}

void countFromFewest(std::vector<Rider>& riders)
{
    const auto leading = std::ranges::min_element(riders, {}, &Rider::voltes);
    const int fewest = leading == riders.end() ? 0 : leading->voltes;
    for (Rider& rider : riders)
        rider.voltes -= fewest;
}

}
