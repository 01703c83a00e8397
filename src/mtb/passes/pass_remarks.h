#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

struct PassRemark {
    QString words = {}; ///< empty when all is well
    bool isProblem = true; ///< else nothing is wrong, and it must hide no other problem
};

/// What the official must know of a pass that has just been made of `typedBib`.
PassRemark remarkOnPass(const LapRace& race, Place place, int typedBib);

}
