#pragma once
#include "common/race/race_clock.h"
#include "timetrial/trial.h"

/// The start times that riders of the list have: when the first one leaves by the race clock, who lacks one, whether
/// they are still at their intervals, and all of them anew.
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

/// The start list, or the start times of everybody, where these are still to be made; empty once they are there.
QString whatStartsLack(const Trial& trial);
/// None was put off, and there is no gap between categories: new intervals would not take these away. The intervals may
/// be older than the stored start data. Whoever has no start yet may have been put between the others, or has lost his.
bool areStartsAtIntervals(const Trial& trial);
/// The same for new intervals that begin with this rider. Who has been seen to leave keeps his start.
bool areStartsBehindAtIntervals(const Trial& trial, int id);
/// After other intervals were given in the list: where all start at this one it is that of the start data, too, so that
/// late riders get it, and new start times.
void followInterval(const Trial& trial, RaceTime interval);
/// The bibs of the start list that still lack a start time while others have one.
QStringList dorsalsWithoutStart(const Trial& trial);
/// Whether one of them does, or somebody who may still start is not in the list at all.
bool lacksStarts(const Trial& trial);
/// Names them, and the command that gives them one: new intervals only before the start, and where no start
/// was given by hand.
QString whoLacksStart(const Trial& trial);

/// Of the riders of `list` whom a chronometer saw leave.
std::vector<std::pair<Starter*, RaceTime>> seenStarts(std::span<Starter* const> list, int serie);
/// Once the riders `given`, who are some of `starters`, have other starts than in `former`: what was timed follows.
/// Whoever would lose a time by it gets his former start back, and so does his group. Gives what the operator must
/// know.
QString followStarts(
    const Trial& trial, const Starters& starters, const Starters& former, std::span<Starter* const> given);

/// What becomes of them when all get their start times anew. Whose start is replaced is still to be seen.
enum class SeenStarts { stay, replaced };
/// Gives the start list of the run in work its start times, from the first rider on. Gives back what the operator must
/// know.
QString posaTempsSortida(const Trial& trial, Starters& starters, SeenStarts which = SeenStarts::stay);
/// The same as a command.
QString recalculaTempsSortida(Trial& trial, SeenStarts which = SeenStarts::stay);

}
