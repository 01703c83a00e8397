#pragma once
#include "common/race/race_clock.h"
#include "timetrial/trial.h"

/// The start times beside the clocks: when the first rider leaves by that of the race, and where they do not agree.
namespace timetrial {

/// What the race clock reads when the first one of the list leaves: the whole field may have been put off.
RaceTime earliestStart(const Trial& trial);
/// What the operator must know once the hour of the first start has changed and the start times have not.
QString remarkOnHour(const Trial& trial);
/// The same while the starts read the hour, and the race clock counts from 0.
QString remarkOnRunningClock(const Trial& trial);
/// The start clock reads its files only when it is opened. Here they are those on the drive of the programs.
QString remarkOnStartClock(const Trial& trial);
/// Where starts count from 0: whether who sets the clock going at this time of day does so more likely as the first one
/// leaves than at the hour of the race before him.
bool isFirstLikelyLeaving(const Trial& trial, RaceTime timeOfDay);
/// The race likely goes on by the clock that was stopped: it has timed somebody, or the first one has left by it nearer
/// to his hour than if it begins anew now.
bool isLikelyGoingOnBy(const common::ClockStart& stopped, const Trial& trial, RaceTime timeOfDay);

}
