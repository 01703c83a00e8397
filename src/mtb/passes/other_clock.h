#pragma once
#include "mtb/passes/pass_registration.h"

namespace mtb {

/// As its time stands, that line is a lap which the rider lacks here.
using IsMissedLap = std::function<bool(const Sighting& line)>;

/// Puts the times of another timekeeper's list right by the clock of this race: two that were started by hand never
/// agree. How far that one is behind, which is returned, most riders tell whom both have seen. Riders who were missed
/// here stay between those ahead of and behind them in that list. Nothing where the clocks differ, but too few riders
/// tell by how much: the times stay as they are.
std::optional<common::RaceTime> fitToClock(
    std::vector<Sighting>& theirs, const LapPasses& passes, const IsMissedLap& isMissedLap);

}
