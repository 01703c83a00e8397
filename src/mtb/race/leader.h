#pragma once
#include "mtb/race/field.h"
#include "mtb/race/lap_book.h"

namespace mtb {

/// The pass from which the gaps of a lap count: the first one of a rider who competes. Nothing until there is one.
const DadesPas* referencePass(const LapPasses& passes);

/// Where the head of the race is.
struct Leader {
    int laps = 0; ///< that it has completed
    common::RaceTime lastPass;
    common::RaceTime lastLap; ///< how long that lap took

    /// What so many laps take at the pace so far; 0 until a lap is completed.
    common::RaceTime timeFor(int someLaps) const
    {
        return common::RaceTime(laps > 0 ? lastPass.thousandths() * someLaps / laps : 0);
    }

    /// From the reference passes of the laps.
    static Leader ofLaps(const LapBook& book);
    /// In a race with a single entry, by counting the passes; `next` is the bib of one that is about to be added.
    static Leader llegeixLider(const LapBook& book, const Field& field, int next = 0);
};

}
