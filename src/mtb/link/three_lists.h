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
    qint64 later = 0; ///< the seconds by which `there` came after `seen`, by one clock
    std::optional<common::RaceTime> time = {}; ///< at the point now; of one that has gone, what it would be
};

/// Two officials press theirs for the same pass hardly further apart.
inline constexpr qint64 secondsBetweenKeys = 5;

/// Marks tell when a key was pressed: to the hundredth, which each start that is put right cuts again.
bool isSameKey(common::RaceTime key, common::RaceTime other);

/// Which passes of the three lists are the same, though bibs and times may have been put right, passes put in and
/// deleted since `seen` was read, here and there; another official may also have pressed his own keys for them. They
/// stand in their order, and where the lists don't tell it, in that of their times. `clockMoved` is what the times
/// there have grown by since, as its start was put right. The lists must outlive what points into them.
std::vector<PassInThree> compareThree(
    const LapPasses& seen, const LapPasses& here, const LapPasses& there, common::RaceTime clockMoved = {});

}
