#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace challenge::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule withShortStandingsSummary{C::mountainBike}; ///< ten riders, and the race before the series' name
inline constexpr Rule withUciPointsInStandings{C::kidsCup};
inline constexpr Rule withoutOrderOfTeams{C::mountainBike};
inline constexpr Rule hasPlacesWhileTimed{T::contrarrellotgeIndividual, T::contrarrellotgeEquips, T::contrarrellotgeGrups}; ///< others get them when they are classified
inline constexpr Rule startsByCategoryPoints{C::mountainBike}; ///< in cross-country
inline constexpr Rule withStartingGrid{C::mountainBike, C::cicloCross, C::atletisme};
// clang-format on
}
