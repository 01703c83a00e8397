#pragma once
#include "common/race/race_clock.h"
#include "timetrial/trial.h"

/// How far a trial has come: what its race clock reads, and whether riders have left. Where they leave by the hour they
/// go on doing so while that clock is stopped, so it is noted for the rest of the day how it ran.
namespace timetrial {

/// Nothing while the race clock is stopped.
std::optional<RaceTime> clockReading(const Trial& trial);
/// What it reads, or would read now had it not been stopped while riders were leaving by the hour.
std::optional<RaceTime> readingOnTheRoad(const Trial& trial);
/// How the race clock was set going today, if this is the day of the race: before that it is only tried.
std::optional<common::ClockStart> clockStartOfToday(const Trial& trial);
/// With the race clock or without it. On another day than that of the race it is only tried.
bool ridersLeaveByHour(const Trial& trial);
/// By the race clock somebody of the start list has left, or he was seen to leave or to pass a point.
bool isUnderWay(const Trial& trial);

/// How the clock ran that was stopped today with the race under way.
std::optional<common::ClockStart> stoppedUnderWay(const Trial& trial);
void noteStopped(const Trial& trial, const common::ClockStart& ran);
/// Nobody has left by it, or the starts no longer count by it.
void forgetStopped(const Trial& trial);

}
