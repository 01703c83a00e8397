#pragma once
#include "mtb/race/lap_race.h"

/// What the race's folder holds for the screens of other computers, beside the flag that every classification raises.
namespace mtb {

/// The table `masterCRI`: the riders with their results, as they are now.
void copiaMasterCRI(common::Race& race);

/// "nVoltesPant.vts": the laps, and when the leader passed last.
void escriuVoltesPantalla(const LapRace& race);

}
