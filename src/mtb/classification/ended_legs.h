#pragma once
#include "mtb/classification/ridden_laps.h"

namespace mtb {

/// Whoever lacks a leg of a triathlon has given up, perhaps long after the winner came in, or has finished and was
/// missed on the way. The times of those who have all legs tell which ones he has ended: they become the laps of his
/// passes.
void tellEndedLegs(LapsByBib& byBib, const std::vector<Rider>& riders, const TimedRace& timed);

}
