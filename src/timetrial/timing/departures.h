#pragma once
#include "common/race/race.h"
#include "racedata/timing/starter.h"

/// The departures of starters, in a file of the race: whoever puts a start right later, or on another computer, gives
/// everybody his finish back.
namespace timetrial {

/// One whose starter has another arrival by now counts no longer.
void readDepartures(const common::Race& race, racedata::Starters& starters);
void storeDepartures(const common::Race& race, const racedata::Starters& before, const racedata::Starters& after);

}
