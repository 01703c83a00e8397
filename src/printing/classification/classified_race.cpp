#include "printing/classification/classified_race.h"

#include <algorithm>

namespace printing {

common::Sport sportOf(const common::RaceKind& kind, const std::vector<racedata::Rider>& riders, common::Sport chosen)
{
    using common::RaceCategory;
    using common::Sport;
    const bool hasLegTimes
        = std::ranges::any_of(riders, [](const racedata::Rider& rider) { return !rider.tempsTotals.isEmpty(); });
    if (common::rules::lapsAreLegs.holdsFor(kind) && hasLegTimes)
        return kind.category == RaceCategory::triatlo ? Sport::triathlon : Sport::duathlon;
    const bool mayHaveLegs = common::rules::lapsAreLegs.holdsFor(kind) || kind.category == RaceCategory::none;
    return common::hasLegs(chosen) && !mayHaveLegs && !hasLegTimes ? Sport::cycling : chosen;
}

}
