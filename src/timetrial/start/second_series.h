#pragma once
#include "racedata/timing/second_series.h"
#include "timetrial/trial.h"

namespace timetrial {

using racedata::SecondSeries;

enum class SecondRun {
    asItIs,
    anew, ///< with a new start order, and without what was timed in it before
};
/// Goes on to the second run. The totals follow the rule either way.
void enterSecondSeries(Trial& trial, const SecondSeries& choices, SecondRun run);

/// Somebody has left in it, or come in.
bool hasSecondRunBegun(const Trial& trial);
/// The riders whose result a new one would delete.
QStringList timedInSecondRun(const Trial& trial);
/// The bibs of those who have withdrawn, and do not start again.
QStringList withdrawnBeforeSecondRun(const Trial& trial);

}
