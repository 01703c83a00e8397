#pragma once
#include "capture/reads/timing_systems.h"
#include "mtb/race/lap_race.h"

#include <span>

namespace mtb {

/// How the operator has said that reads are to be understood cannot be right.
struct MisreadChips {
    capture::ReadingRules meant;
    QStringList options; ///< the captions under which it is chosen
    QStringList signs; ///< what shows it, in words
};

/// Codes that are riders' transponders name other bibs, or times of the race are hours of the day. Nothing while
/// neither is seen.
std::optional<MisreadChips> misreadChips(const LapRace& race, std::span<const capture::ChipRead> reads,
    capture::System system, const capture::ReadingRules& rules);

}
