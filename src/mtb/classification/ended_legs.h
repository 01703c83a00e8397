#pragma once
#include "mtb/classification/ridden_laps.h"

#include <QSet>

namespace mtb {

/// The leg that was ended with each pass, as their times tell. `ends` is when each leg usually ends, in thousandths.
/// Nothing when a pass has no time, or there are more passes than legs, or too many legs.
std::vector<int> endedLegs(const RiddenLaps& ridden, common::RaceTime start, const std::vector<double>& ends);

/// Nobody needs less than half of the usual time. Only in a change of shoes, where that wins him less than two minutes.
bool isTooQuickForLeg(common::RaceTime taken, common::RaceTime usual);

/// Where a rider has more passes than legs, his bib was typed twice, or for another, or he has walked over the mat once
/// more, mostly when he was home.
struct PassesTooMany {
    /// Ahead of his last leg, as the times of those of his group tell who have one pass for each leg. Where these don't
    /// tell it clearly, his first passes are the legs.
    QSet<const DadesPas*> endingNoLeg;
    QSet<const DadesPas*> doubtfulFinishes; ///< he may as well have come home with another one, or not at all

    static PassesTooMany among(
        const LapsByBib& passes, const std::vector<Rider>& riders, const TimedRace& timed, const LapOptions& options);
};

/// Whoever lacks a leg of a triathlon is still on his way, or has given up, perhaps long after the winner came in, or
/// has finished and was missed on the way. The times of those who have the same distance tell which legs he has ended:
/// they become the laps of his passes. `now` is what the clock of the race reads; without a time the race is over.
void tellEndedLegs(
    LapsByBib& byBib, const std::vector<Rider>& riders, const TimedRace& timed, std::optional<common::RaceTime> now);

}
