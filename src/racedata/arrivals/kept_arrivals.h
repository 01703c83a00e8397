#pragma once
#include "racedata/arrivals/arrivals_by_race.h"

#include <set>

/// Arrivals of riders whom another category has taken out of the race where they had crossed the line. The event keeps
/// them until they come back there, as a wrong category is often put right by one that is wrong too.
namespace racedata {

/// `races` are those they have left, by the riders' ids.
void keepArrivals(platform::Transaction& riders, const QHash<int, int>& races);

/// To those who are in that race again: number and ties, and the whole arrival where they had lost it. Whoever has got
/// another time since keeps that. Gives their ids.
std::set<int> returnArrivals(platform::Transaction& riders, const std::vector<RacesByArrival::Race>& races);

/// Of whoever came back unseen, with a copy of the whole list: he has what he had in that. And of deleted riders, whose
/// ids may be others' next.
void forgetOutdatedArrivals(platform::Transaction& riders, const std::vector<RacesByArrival::Race>& races);
/// The races are others now.
void forgetArrivals(platform::Transaction& riders);

}
