#pragma once
#include "platform/text/text.h"
#include "racedata/arrivals/arrivals.h"

/// What the arrivals around a rider say about his time, where all have started together.
namespace road {

std::optional<common::RaceTime> timeOf(const racedata::Arrivals::Row& rider);

/// Whose time somebody has who is inserted in front of this arrival: the rider ahead of it, or its own.
racedata::Arrivals::Row neighbourInFrontOf(const racedata::Arrivals& race, int id);

/// Of his start, as far as it has been taken off his time.
common::RaceTime offsetTakenOff(const racedata::Finisher& rider);

/// Whether somebody else who has arrived last took longer.
bool isBeforeTheLast(const racedata::Arrivals& race, int dorsal, common::RaceTime time);

/// Why a corrected time does not fit between its neighbours; nothing when it does.
enum class Neighbours { both, ahead };
const platform::Text* doubtOnCorrection(
    const racedata::Arrivals& race, int id, common::RaceTime time, Neighbours compared);

/// The arrival behind this one; nobody for the last.
racedata::Arrivals::Row arrivalBehind(const racedata::Arrivals& race, int id);

}
