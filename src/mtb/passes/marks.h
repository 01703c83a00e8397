#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

/// After a correction, of which the book has the laps as they were: of a rider the first pass of a lap counts and the
/// others are marked, as if all had been entered as they stand now.
void markAgain(const LapRace& race, std::vector<ChangedLap>& changed);

}
