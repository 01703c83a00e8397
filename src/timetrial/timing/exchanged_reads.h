#pragma once
#include "timetrial/timing/captured_list.h"
#include "timetrial/trial.h"

namespace timetrial {

/// A read that was taken for one starter and is another's now, as where two riders had exchanged their chips.
struct ReadOfAnother {
    int before = 0; ///< bib
    CapturedTime now;
};

/// Everybody has the arrival at the point in work that follows from the reads that are his now; any other one that an
/// official has typed stays. Gives whose has changed.
QString giveToOthers(Trial& trial, std::span<const ReadOfAnother> reads);

}
