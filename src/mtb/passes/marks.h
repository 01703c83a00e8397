#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

/// A mat may read a rider on both sides of a change of lap: he has ridden none in between if he took less than the
/// shortest lap, and not even half of what the first one took.
bool isReadOfLapBefore(
    const ShortestLap& shortest, const LapPasses& lapBefore, const LapPasses& passes, const DadesPas& pass);

/// After a correction, of which the book has the laps as they were: of a rider the first pass of a lap counts and the
/// others are marked, as if all had been entered as they stand now.
void markAgain(const LapRace& race, std::vector<ChangedLap>& changed);

/// Of the book's laps, once the shortest lap has changed: a repeated read that counts with it is named as a lap. So is
/// one of the lap in work whose rider would else be missing there.
void markByNewShortestLap(const LapRace& race, std::vector<ChangedLap>& changed);

}
