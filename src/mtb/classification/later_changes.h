#pragma once
#include "racedata/event_race.h"
#include "racedata/rider.h"

/// A rider may get another category or bib, and a group another start, when the console of a lap race has been left and
/// results have been corrected at the finish entry. Nothing is read or stored here.
namespace mtb {

/// The riders as they are stored, with what the laps say now otherwise than they said then. Nothing when the laps have
/// changed what was corrected by hand. `stored` and `now` hold the same riders in the same order.
std::optional<std::vector<racedata::Rider>> withLaterChanges(const std::vector<racedata::Rider>& stored,
    const std::vector<racedata::Rider>& then, const std::vector<racedata::Rider>& now,
    const std::vector<racedata::EventRace>& races);

}
