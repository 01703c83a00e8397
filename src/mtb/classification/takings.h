#pragma once
#include "mtb/classification/ridden_laps.h"

namespace mtb {

/// The legs that each triathlete has ended, in their order: each `lap` is the number of the leg. `passes` are all of
/// his bib as the riders came, whatever list they stand in. `now` is what the clock of the race reads; without a time
/// the race is over.
///
/// A pass may be missing, typed twice or for another, and the mat may also read who leaves the transition area, gives
/// up or walks about when he is home. So there are several ways to read a rider's passes. How strange each one is tell
/// his times beside those of the others, and how often such things happen; the least strange one holds. Whoever has
/// another one that is hardly stranger, and in which he comes home with another pass or not at all, is doubtful: only
/// those who saw the race know. So is whoever is home while most of those who began the last leg clearly ahead of him
/// are still on it, and whoever is typed again at home, if his finish is likelier that of a rider who lacks one; a chip
/// is read there again and again.
///
/// What is usual is found in the same way. Any rider's passes may be the plan of the race, with or without reads of
/// those who leave the transition area, and as long as nobody is home with fewer legs. That holds with which the passes
/// of all are least strange. Where several are about as good, each counts for what is doubtful.
LapsByBib takingsAmong(const LapsByBib& passes, const RaceSoFar& race, std::optional<common::RaceTime> now);

}
