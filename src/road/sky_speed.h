#pragma once
#include "common/race/race.h"
#include "racedata/ranking/arrivals.h"

/// The first eight of a Sky Speed race ride two heats of four, for places 1 to 4 and 5 to 8.
namespace road {

inline constexpr int ridersOfHeat = 4;

/// Those of heat 0 or 1 among the rows of a list; fewer where the list ends.
racedata::Arrivals::Rows heatOf(const racedata::Arrivals::Rows& list, int heat);

/// Place, bib, name, sponsor and time in fixed widths.
QString heatLine(const racedata::Finisher& rider);

/// Each rider takes his place as arrival and classification, and loses his times. Two may have the same place.
void storeHeat(common::Race& race, const racedata::Arrivals::Rows& riders, const std::array<int, ridersOfHeat>& places);

}
