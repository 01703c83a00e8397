#pragma once
#include "mtb/classification/ridden_laps.h"

#include <QSet>

namespace mtb {

/// The leg that was ended with each pass, as their times tell. `ends` is when each leg usually ends, in thousandths.
/// Nothing when a pass has no time, or there are more passes than legs, or too many legs.
std::vector<int> endedLegs(const RiddenLaps& ridden, common::RaceTime start, const std::vector<double>& ends);

/// Of the passes in a single list, those with which their riders have ended no leg: bibs that were typed twice, or for
/// another rider. Whoever has as many as there are legs, or more, cannot have ended them all so fast. Only a change of
/// shoes takes less than `shortestLast`.
QSet<const DadesPas*> passesWithoutLeg(
    const LapsByBib& passes, const std::vector<Rider>& riders, const TimedRace& timed, common::RaceTime shortestLast);

/// Whoever lacks a leg of a triathlon has given up, perhaps long after the winner came in, or has finished and was
/// missed on the way. The times of those who have all legs tell which ones he has ended: they become the laps of his
/// passes.
void tellEndedLegs(LapsByBib& byBib, const std::vector<Rider>& riders, const TimedRace& timed);

}
