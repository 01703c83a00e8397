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

/// Whether the chips that were read in this run stay those of their riders of then. In the first run of a downhill they
/// do once the last one to start is home, or the second run has its order: others may wear them by now, and whoever is
/// still missing has given up.
bool keepsItsReads(int serie, const Starters& starters);

}
