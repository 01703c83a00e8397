#pragma once
#include "timetrial/trial.h"

#include <set>
#include <span>

/// Times that follow when starts or kilometres have changed.
namespace timetrial {

/// Every time of the start list anew from the start and the arrival. Who has no start yet keeps what he has. The
/// arrivals that chips have told follow too: see Crossing. Gives who has another one now, or none.
QString recalculaTemps(Trial& trial);
/// The same of some of them, within a command.
QString recalculaTemps(const Trial& trial, std::span<Starter* const> starters);
/// The ids of riders who have left by the race clock or were timed already, and have another start or time in
/// `changed`.
std::set<int> timedOtherwise(const Trial& trial, const Starters& changed);
/// Who of `former` has passed a point before his start in `changed`, or would get the hour for the time that he has
/// there: that start is not his. Both hold the same riders, and `changed` still has the former times.
std::set<int> losingTimes(const Trial& trial, const Starters& former, Starters changed);

/// After the kilometres may have been put right: other reads of chips may be the arrivals now. Gives whose.
QString followChips(Trial& trial);

}
