#pragma once
#include "racedata/laps/lap_files.h"

namespace mtb {

using racedata::DadesPas;
using racedata::LapPasses;

/// One pass of a point on the course in the three lists that know of it; null where it is not, or not any more.
struct PassInThree {
    const DadesPas* seen = nullptr; ///< at the point, when its list was last read
    const DadesPas* here = nullptr; ///< in the list here
    const DadesPas* there = nullptr; ///< at the point now
};

/// Two officials press theirs for the same pass hardly further apart.
inline constexpr int secondsBetweenKeys = 5;

/// Whether `seen` and `there` have their times of the same one.
enum class Clocks { one, two };

/// Which passes of the three lists are the same, though bibs and times may have been put right, passes put in and
/// deleted since `seen` was read, here and there. They stand in their order, and where the lists don't tell it, in that
/// of their times. The lists must outlive what points into them.
std::vector<PassInThree> compareThree(
    const LapPasses& seen, const LapPasses& here, const LapPasses& there, Clocks clocks = Clocks::one);

bool haveSameBibAndTime(const DadesPas& pass, const DadesPas& other);

}
