#pragma once
#include "mtb/classification/ridden_laps.h"

namespace mtb {

/// The leg that was ended with each pass, as their times tell. `ends` is when each leg usually ends, in thousandths.
/// Nothing when a pass has no time, or there are more passes than legs, or too many legs.
std::vector<int> endedLegs(const RiddenLaps& ridden, common::RaceTime start, const std::vector<double>& ends);

/// Whoever lacks a leg of a triathlon has given up, perhaps long after the winner came in, or has finished and was
/// missed on the way. The times of those who have all legs tell which ones he has ended: they become the laps of his
/// passes.
void tellEndedLegs(LapsByBib& byBib, const std::vector<Rider>& riders, const TimedRace& timed);

}
