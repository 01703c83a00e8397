#pragma once
#include "timetrial/trial.h"

#include <set>
#include <span>

/// Times put right by hand, at the point and in the run in work. The list of captured times stays as it is.
namespace timetrial {

/// Without an arrival, or with the one he has, his arrival follows his start as well as all his times. Gives what the
/// operator must know of the result, mostly nothing.
QString corregeixTemps(
    Trial& trial, const Starter& picked, std::optional<RaceTime> start, std::optional<RaceTime> arrival);

/// He has not passed the point. What his club had in the other table, its riders' or its own result, goes too.
void esborraArribada(Trial& trial, const Starter& picked);

/// After start times have changed: every time of the start list from the start and the arrival. Who has no start yet
/// keeps what he has. The arrivals that chips have told follow too: see Crossing. Gives who has another one now, or
/// none.
QString recalculaTemps(Trial& trial);
/// The same of some of them, within a command.
QString recalculaTemps(const Trial& trial, std::span<Starter* const> starters);
/// The ids of riders who have left by the race clock or were timed already, and have another start or time in
/// `changed`.
std::set<int> timedOtherwise(const Trial& trial, const Starters& changed);
/// A command whose `work` changes starters, and gives what the operator must know.
QString changeStarts(Trial& trial, const std::function<QString(Starters&)>& work);

/// After the kilometres may have been put right: other reads of chips may be the arrivals now. Gives whose.
QString followChips(Trial& trial);

}
