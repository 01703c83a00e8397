#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace timetrial::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule screensFollowRiders{T::contrarrellotgeIndividual}; ///< with the clock, the last arrivals and the next ones
inline constexpr Rule startsWhenFree{T::gynkama}; ///< once the rider before is back: there is no interval
inline constexpr Rule boardShowsFirsts{C::mountainBike, C::cicloCross}; ///< the first rider of each category
// clang-format on
}
