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

}
