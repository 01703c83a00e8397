#pragma once
#include "timetrial/trial.h"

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
/// keeps what he has. A chip is also read when its rider leaves over the mat of the finish: an arrival that the new
/// start makes such a departure gives way to the next time captured for him, until the start is put right. Gives whose
/// arrival is another one now.
QString recalculaTemps(Trial& trial);
/// The same of some of them, within a command.
QString recalculaTemps(const Trial& trial, std::span<Starter* const> starters);
/// A command whose `work` changes starts, and gives what the operator must know.
QString changeStarts(Trial& trial, const std::function<QString(Starters&)>& work);

/// After the kilometres may have been put right: times that were too early for a finish may be one now. Gives whose.
QString countMissedFinishes(Trial& trial);

/// What it means that a starter crosses the finish so long after his start. Where both share a mat, chips are also read
/// as their riders leave.
enum class Crossing {
    beforeStart,
    departure, ///< nobody is back within a minute, unless the course is that short
    unclear, ///< the same, but nobody has typed the kilometres
    tooEarly, ///< who has left minutes late, unless the kilometres or his start are wrong
    finish, ///< on the track always
};
Crossing crossingAfter(const Trial& trial, const Starter& starter, RaceTime sinceStart);

/// Why his time is missing or doubtful although he has arrived; empty when all is well.
QString doubtAbout(const Trial& trial, const Starter& starter);
/// The same, or which arrival he has no longer: it may be that of a mistyped bib.
QString remarkOn(const Trial& trial, std::optional<RaceTime> former, const Starter& now);

}
