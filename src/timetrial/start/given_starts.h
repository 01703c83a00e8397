#pragma once
#include "timetrial/trial.h"

/// The start times that riders of the list have: who lacks one, whether they are still at their intervals, and all of
/// them anew.
namespace timetrial {

/// The start list, or the start times of everybody, where these are still to be made; empty once they are there.
QString whatStartsLack(const Trial& trial);
/// After a new order or new start data: that riders leave at once, as no interval was entered. In a downhill 00:00:00
/// is one, for a cell that times each descent by itself.
QString remarkOnInterval(const Trial& trial);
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
