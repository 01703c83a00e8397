#pragma once
#include "timetrial/timing/captured_list.h"
#include "timetrial/timing/expected.h"

namespace timetrial {

/// A time on its way to its rider.
struct Gift : CapturedTime {
    int formerDorsal = 0; ///< who must no longer have it; 0 for nobody
    bool isRead = false; ///< of a chip: it may be no arrival
};

/// Gives times to their riders at the point in work, within a command, and takes back those that were never theirs:
/// what somebody had before is remembered, and counts again. Each tells what the operator must know.
class GivenTimes {
public:
    /// `last` are those who got a time before.
    GivenTimes(const Trial& trial, const CapturedList& list, const LastArrivals& last)
        : trial_(trial)
        , list_(list)
        , last_(last)
    {
    }

    QString give(const std::vector<Starter*>& carriers, const Gift& gift);
    /// From the one who had it. A time that he got since then stays.
    QString takeBack(Starters& starters, const Gift& gift);
    const LastArrivals& last() const { return last_; }

private:
    void takeKeyed(Starter& starter, RaceTime time) const;
    void returnToFormer(Starter& starter, RaceTime time) const;
    racedata::FormerArrival listedWithout(RaceTime time, const Starter& starter) const;

    const Trial& trial_;
    const CapturedList& list_;
    LastArrivals last_;
};

}
