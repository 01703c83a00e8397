#pragma once
#include "common/race/race.h"
#include "racedata/timing/starter.h"

/// The departures of starters, in a file of the race: whoever puts a start right later, or on another computer, gives
/// everybody his finish back.
namespace racedata {

inline const QString departuresFile = QStringLiteral("sortidesXip.dat");

/// One whose starter has another arrival by now counts no longer.
void readDepartures(const common::Race& race, Starters& starters);
void storeDepartures(const common::Race& race, const Starters& before, const Starters& after);

}
