#pragma once
#include "capture/reads/reads_poll.h"
#include "common/race/race_clock.h"
#include "racedata/rider.h"

#include <span>

namespace capture {

/// How the operator has said that reads are to be understood cannot be right.
struct MisreadChips {
    std::optional<ReadingRules> meant; ///< nothing where only the system itself can put it right
    QString question; ///< whether they are to be understood so, or taken as they are, behind what shows it
};

/// Codes that are riders' transponders name other bibs, or times of the race are hours of the day. Nothing while
/// neither is seen.
std::optional<MisreadChips> misreadChips(std::span<const ChipRead> reads, const Connection& connection,
    const std::vector<racedata::Rider>& riders, const common::RaceClock& clock);

}
