#pragma once
#include "mtb/classification/ridden_laps.h"

namespace mtb {

/// The legs that each triathlete has ended, in their order: each `lap` is the number of the leg. `passes` are all of
/// his bib as the riders came, whatever list they stand in. `now` is what the clock of the race reads; without a time
/// the race is over.
///
/// A pass may be missing, or there may be one too many. Where the others end their three legs after about 6, 27 and 38
/// minutes, one rider's passes become:
///
///     passes       now   legs
///     6 7 27 38          6 27 38   7 was typed twice
///     6 15 27 38         6 27 38   15 was typed for another
///     6 27 38 50         6 27 38   he was typed again at home
///     6 27 36 38         6 27 38   doubtful: he may have come home with 36
///     6 38               6 -- 38   he lacks a taking
///     6 27         50    6 27      the same, or he has given up
///     6 27         40    6 27      he is on the run
///     6 33         40    6 33      the same, after a puncture
///     6 33               6 -- 33   he lacks a taking: nobody is on the run any more
///
/// Any way to read his passes is the stranger, the farther his times are from those of the others, and the rarer what
/// must have happened is. The least strange one holds. His last leg is doubtful, so that those are asked who saw the
/// race, where
/// - another way is hardly stranger, in which he comes home with another pass or not at all;
/// - he is home while most of those who began the last leg clearly ahead of him are still on it;
/// - he is typed again at home, and his finish is likelier that of a rider who lacks one. A chip is read there again
///   and again.
///
/// When the others end their legs is found in the same way. Any rider's passes may be the plan of the race, with or
/// without reads of those who leave the transition area, and as long as nobody is home with fewer legs. That holds with
/// which the passes of all are least strange. Where several are about as good, each counts for what is doubtful.
LapsByBib takingsAmong(const LapsByBib& passes, const RaceSoFar& race, std::optional<common::RaceTime> now);

}
