#pragma once
#include "racedata/timing/start_order.h"
#include "timetrial/trial.h"

namespace timetrial {

/// What was chosen for the second run of a downhill.
struct SecondSeries {
    racedata::SecondRunOrder order = racedata::SecondRunOrder::winnerLast;
    racedata::TotalRule rule = racedata::TotalRule::betterRun;

    static SecondSeries read(const common::Race& race);
};

enum class SecondRun {
    asItIs,
    anew, ///< with a new start order, and without what was timed in it before
};
/// Goes on to the second run. The totals follow the rule either way.
void enterSecondSeries(Trial& trial, const SecondSeries& choices, SecondRun run);

}
