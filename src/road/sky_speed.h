#pragma once
#include "road/arrivals/arrival_book.h"

/// The fastest eight of a Sky Speed race ride two heats of four, for places 1 to 4 and 5 to 8.
namespace road {

inline constexpr int ridersOfHeat = 4;

/// The arrivals by their places: as the race ranks them, and once a heat was ridden as it has left them. Of a whole
/// event those of its first race.
racedata::Arrivals::Rows ridersForHeats(const ArrivalBook& book);

/// Those of heat 0 or 1 among them; fewer where the list ends.
racedata::Arrivals::Rows heatOf(const racedata::Arrivals::Rows& riders, int heat);

/// Place, bib, name, sponsor and time in fixed widths.
QString heatLine(const racedata::Finisher& rider);

/// The bibs of the heat whose times storeHeat() takes away.
QStringList timedInHeat(const racedata::Arrivals::Rows& riders, int heat);

/// The bibs of the heat that one of these places would have in common.
QStringList sharingPlaces(
    const racedata::Arrivals::Rows& riders, int heat, const std::array<int, ridersOfHeat>& places);

/// Each rider of the heat takes his place as arrival and classification, and loses his times. Two may have the same
/// place. The others arrive in the order in which they stand here, so that the next heat finds them.
void storeHeat(
    common::Race& race, const racedata::Arrivals::Rows& riders, int heat, const std::array<int, ridersOfHeat>& places);

}
