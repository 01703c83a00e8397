#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace road::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule finishesWithoutTimes{T::eliminacio};
inline constexpr Rule ridesAlone{T::contrarrellotgeIndividual, T::gynkama}; ///< nobody has the time of another rider
inline constexpr Rule arrivesInBunches{T::none, T::linea, T::sprintsPerPunts, T::sprintsPerTemps}; ///< whose riders share a time
inline constexpr Rule isTimedInSeconds{T::none, T::linea};
inline constexpr Rule withoutScreens{{T::sprintsPerPunts, T::sprintsPerTemps}, {C::escoles, C::kidsCup}};
// clang-format on
}
