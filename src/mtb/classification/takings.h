#pragma once
#include "mtb/classification/ridden_laps.h"

namespace mtb {

/// The legs that each triathlete has ended, in their order: each `lap` is the number of the leg. `passes` are all of
/// his bib as the riders came, whatever list they stand in: one of them may be missing, typed twice or for another, and
/// the mat may also read who leaves the transition area. How long those with the same distance need for each leg tells
/// which of them are takings. `now` is what the clock of the race reads; without a time the race is over.
LapsByBib takingsAmong(const LapsByBib& passes, const std::vector<Rider>& riders, const TimedRace& timed,
    const ShortestLap& shortest, std::optional<common::RaceTime> now);

}
