#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace mtb::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule endsAfterATime{T::resistencia}; ///< its laps are known at the end, and some have ended their last one before the winner
inline constexpr Rule alwaysWithThousandths{T::contrarrellotgeIndividual};
inline constexpr Rule withLapsOfAMinute{C::kidsCup}; ///< or less
inline constexpr Rule startsInWater{C::triatlo};
inline constexpr Rule rankedLiveByPoints{T::sprintsPerTemps}; ///< in the console only: the stored order stays
// clang-format on
}
