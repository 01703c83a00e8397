#pragma once
#include "mtb/passes/pass_registration.h"

namespace mtb {

/// As its time stands, that line is a lap which the rider lacks here.
using IsMissedLap = std::function<bool(const Sighting& line)>;

/// How far the clock of another timekeeper's list is behind that of this race: two that were started by hand never
/// agree. Most riders tell whom both have seen; nothing where the clocks differ, but too few of them tell by how much.
std::optional<common::RaceTime> gapBetween(
    const std::vector<Sighting>& theirs, const LapPasses& passes, const IsMissedLap& isMissedLap);

/// How many of that list the race has seen too, and at the same moment.
int countConfirming(common::RaceTime gap, const std::vector<Sighting>& theirs, const LapPasses& passes);

/// Puts the times of that list right by the clock of this race. Riders who were missed here stay between those ahead of
/// and behind them there.
void fitToClock(std::vector<Sighting>& theirs, common::RaceTime gap, const LapPasses& passes);

struct Unconfirmed {
    Sighting line;
    std::vector<common::RaceTime> seenHere; ///< at other times
};
/// The first line of a rider whom the race has seen, but not then; of any rider where it has seen none.
Unconfirmed firstUnconfirmed(const std::vector<Sighting>& theirs, const LapPasses& passes);

}
