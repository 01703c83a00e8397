#pragma once
#include "mtb/race/lap_race.h"
#include "racedata/event_race.h"

namespace mtb {

/// Prepares the points-race window: laps behind become laps lost, and the first four of the lap that is shown are
/// left for it. Gives the race whose sprints they are.
racedata::EventRace handOverToSprints(LapRace& race);

}
