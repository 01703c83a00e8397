#pragma once
#include "timetrial/trial.h"

/// Changes by hand to the start list of the run in work. Riders are told by their `id`; one who has left the list
/// meanwhile makes a Failure.
namespace timetrial {

/// Who could be put in, by bib. A Failure tells why nobody can.
std::vector<Row> outsideStartList(const Trial& trial);

/// From 1; behind the last one for somebody who is not in the list.
int placeInStartList(const Trial& trial, int id);

/// Puts a rider, of the list or not, at the place that `target` has now, or at the end when that is 0. He has no start
/// time until those are worked out again. Gives what the operator must know.
QString moveInStartList(Trial& trial, int id, int target);

/// Riders behind him who were seen to leave keep their start; what was timed follows the new ones.
struct StartChange {
    std::optional<RaceTime> gap; ///< to the start before his; without one he keeps the start that he has
    /// Between those behind him. Without one they keep their intervals, and start `gap` later.
    std::optional<RaceTime> interval;
};
/// Gives what the operator must know.
QString changeStartsFrom(Trial& trial, int id, const StartChange& change);
/// When he and the next one behind him would start, or the first one who would not move along with them, as he loses a
/// delay of his own; and who of his group stands ahead of him. Those who keep their intervals are delayed by the whole
/// gap.
QString outcomeOf(const Trial& trial, int id, const StartChange& change);
/// How many who start behind him have left by the race clock or been timed already, and would get other times.
int timesChangedBehind(const Trial& trial, int id, const StartChange& change);

}
