#pragma once
#include "mtb/race/field.h"
#include "mtb/race/lap_book.h"
#include "mtb/race/lap_options.h"

namespace mtb {

/// All that tells who has ridden which laps. Refers to it: none of it may change meanwhile.
struct RaceSoFar {
    const std::vector<Rider>& riders;
    const LapBook& book;
    const TimedRace& timed;
    const LapOptions& options;
};

}
