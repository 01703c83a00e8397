#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

/// Starts the clock at an hour that the operator has typed. When that puts an earlier start right, what was timed by it
/// follows in the same step: chip reads, as they know their time of day, the passes that were made of them, and those
/// that were typed in between. False when none does, and the passes keep their times. A Failure when somebody would
/// have passed before the start: then the hour is wrong, or the passes are none of this race.
bool startAt(LapRace& race, common::RaceTime hour);

}
