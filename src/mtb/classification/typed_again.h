#pragma once
#include "mtb/classification/ridden_laps.h"

namespace mtb {

/// A bib that is typed twice, or for somebody else, may stand in two lists: where they are opened by whoever passes
/// again, it opens one. Its rider has not ridden a lap in half the time that the fast ones of his group need.
class TypedAgain {
public:
    TypedAgain(const RaceSoFar& race, const ShortestLap& shortest);

    /// `ridden` are the rider's laps until then. Who was typed late the last time is soon there again, too, but has
    /// ridden two laps since the pass before.
    bool has(int dorsal, std::optional<common::RaceTime> seen, const RiddenLaps& ridden) const;

private:
    struct Starter {
        int group = 0;
        common::RaceTime start;
    };

    QHash<int, Starter> starters_; ///< by bib
    QHash<int, common::RaceTime> fastLaps_; ///< by group
};

}
