#pragma once
#include "mtb/race/lap_race.h"
#include "platform/failure.h"

namespace mtb {

/// These riders were read before the hour that was typed, and not as they started on the mat: the hour may be wrong.
struct LapsBeforeStart : platform::Failure {
    LapsBeforeStart(common::RaceTime hour, const std::vector<int>& dorsals);
};
enum class LapsAhead { refuse, leaveOut };

/// Starts the clock at an hour that the operator has typed. When that puts an earlier start right, what was timed by
/// the clock follows in the same step: a key that was pressed at 10:20 stays pressed then, and a chip read too. Passes
/// that were made of reads from before the first lap go. Returns the bibs whose passes keep their times, as these were
/// typed, or come from a file or another clock. A Failure when somebody would have passed before the start.
std::vector<int> startAt(LapRace& race, common::RaceTime hour, LapsAhead lapsAhead = LapsAhead::refuse);

/// As `LapRace::startClock`. The passes that are there keep their times, and follow an hour that is typed later.
void startAnew(LapRace& race, std::optional<common::RaceTime> hour = {}, common::RaceTime added = {});

}
