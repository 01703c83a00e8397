#include "racedata/ranking/sprint_points.h"

#include <unordered_map>

namespace racedata {

void awardSprints(std::vector<Rider>& riders, const Sprints& sprints, const common::PointsScale& scale)
{
    std::unordered_multimap<int, Rider*> byBib;
    for (Rider& rider : riders)
        if (rider.dorsal != 0)
            byBib.emplace(rider.dorsal, &rider);

    const auto award = [&](const Sprints& each) {
        for (int number = 1; number <= each.numEsprints(); ++number)
            for (int place = 1; const int dorsal : each.esprints[size_t(number - 1)].value_or(Sprint{})) {
                for (auto [found, end] = byBib.equal_range(dorsal); found != end; ++found) {
                    Rider& rider = *found->second;
                    rider.puntos += scale.of(place) * each.weightOf(number);
                    rider.Pllocs += place == 1;
                    rider.Sllocs += place == 2;
                }
                ++place;
            }
    };
    award(sprints);
    for (const int dorsal : sprints.placed())
        byBib.erase(dorsal);
    for (const Sprints& joined : sprints.joined)
        award(joined);
}

}
