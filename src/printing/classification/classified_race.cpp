#include "printing/classification/classified_race.h"

#include <algorithm>

namespace printing {

common::Sport sportOf(const common::RaceKind& kind, const std::vector<racedata::Rider>& riders, common::Sport chosen)
{
    const bool hasLegTimes
        = std::ranges::any_of(riders, [](const racedata::Rider& rider) { return !rider.tempsTotals.isEmpty(); });
    if (!hasLegTimes || !common::rules::lapsAreLegs.holdsFor(kind))
        return chosen;
    return kind.category == common::RaceCategory::triatlo ? common::Sport::triathlon : common::Sport::duathlon;
}

}
