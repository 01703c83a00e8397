#pragma once
#include "mtb/classification/leg_readings.h"

namespace mtb::legs {

/// Those by which a group may have raced, the best one first; none when nobody has times. Other groups may have the
/// same distance. Where changes are timed, a leg may be as short as one.
std::vector<Plan> likelyPlans(const std::vector<Triathlete>& riders, size_t legsOfRace, bool timesChanges,
    const std::vector<Plan>& ofOtherGroups);

/// That another plan is less strange. Often only a few riders who were read oddly make it so, and half of it counts.
double strangenessBeside(const Plan& best, const Plan& plan);

}
