#pragma once
#include "timetrial/trial.h"

#include <span>

/// What the operator must know of times at the point in work, once somebody has another one.
namespace timetrial {

/// Whoever starts from 0 and rides on beyond the hour of the race was, also where the others start by the hour now.
bool isTimedByHour(const Trial& trial, const Starter& starter);
/// Why his time is missing or doubtful although he has arrived; empty when all is well.
QString doubtAbout(const Trial& trial, const Starter& starter);
/// The same, and which arrival he has no longer: it may be that of a mistyped bib.
QString remarkOn(const Trial& trial, std::optional<RaceTime> former, const Starter& now);
/// The arrival that a starter had before a command.
struct FormerOf {
    const Starter* starter;
    std::optional<RaceTime> arrival;
};
/// Who of them has another one now, or none.
QString remarkOnOtherArrivals(std::span<const FormerOf> formers, racedata::TimingPoint at);
/// With his time he counts again, though the official may have meant another bib. Empty unless he had withdrawn.
QString remarkOnReturn(racedata::Status former, const Starter& now);

}
