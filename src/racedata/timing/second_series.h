#pragma once
#include "common/race/race.h"
#include "racedata/timing/start_order.h"
#include "racedata/timing/timed_results.h"

namespace racedata {

/// What was chosen for the second run of a downhill.
struct SecondSeries {
    SecondRunOrder order = SecondRunOrder::winnerLast;
    TotalRule::Run rule = TotalRule::betterRun;

    static SecondSeries read(const common::Race& race);
    void store(const common::Race& race) const;

    /// Which run counts now: until somebody has ended the second one, the first is all there is.
    TotalRule::Run countedIn(const Starters& starters) const;
};

/// The first run of a downhill does once the last one to start is home, or the second run has its order: who is still
/// missing has given up, and the chips may be others' by now.
bool keepsItsReads(int serie, const Starters& starters);

}
