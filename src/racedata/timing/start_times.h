#pragma once
#include "common/race/race.h"
#include "racedata/timing/starter.h"

#include <span>

/// When each one of a start list leaves, on the race clock.
namespace racedata {

/// That clock, for `common::RaceClock`: "CRI.dat" in the race's folder, and "CRI2.dat" in the second run.
QString clockFile(const QString& raceFolder, int serie);

/// Riders who leave together.
struct StartGroups {
    int size = 0; ///< 0 where everybody starts alone
    bool leftOverFirst = false; ///< those who fill no group start first, else last

    /// Of the first group of a list of so many riders.
    int firstSize(size_t riders) const;
};

/// Of a line of the start data, "10:30"; nothing while it is blank.
std::optional<common::RaceTime> hourIn(const QString& line);
/// The time of day at which the first rider of a time trial leaves; nothing while nobody has given one.
std::optional<common::RaceTime> hourOfFirstStart(const common::Race& race);

struct StartIntervals {
    common::RaceTime interval;
    common::RaceTime lastInterval = {};
    int lastRiders = 0; ///< so many start `lastInterval` apart
    StartGroups groups = {};
};

/// The one at `from` (0 is the first) starts at `first`, those behind him by the intervals.
void tempsSortidaCRI(
    std::span<Starter* const> list, int serie, size_t from, common::RaceTime first, const StartIntervals& intervals);

/// The one at `from` starts at `first`, and in a race in groups whoever had the same start; those behind him `delay`
/// later than they would have. Who has no start yet gets none.
void retardaSortides(std::span<Starter* const> list, int serie, size_t from, common::RaceTime first,
    common::RaceTime delay, StartGroups groups);

}
