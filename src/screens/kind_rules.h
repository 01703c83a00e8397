#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace screens::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule beginInFirstLayout{C::mountainBike, C::cicloCross}; ///< whatever the operator chose on the screen
inline constexpr Rule beginInSecondLayout{C::elitesUci};
inline constexpr Rule isShownByGroups{C::mountainBike, C::cicloCross, C::descens}; ///< also across the whole screen
inline constexpr Rule hasGeneralByGroups{C::mountainBike, C::cicloCross}; ///< of a challenge by time
// clang-format on
}
