#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace racedata::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule racesHaveOwnStarts{C::mountainBike, C::cicloCross}; ///< of one event, each at its hour
inline constexpr Rule withFixedCategories{T::contrarrellotgeGrups}; ///< men ride the first race, women the second
inline constexpr Rule withoutBonuses{T::contrarrellotgeIndividual, T::contrarrellotgeEquips};
inline constexpr Rule rankedByTimeAtMeetings{T::linea, T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups}; ///< whatever order the event has
inline constexpr Rule lappedKeepTheirGap{C::atletisme};
inline constexpr Rule lappedTimeIsNotStretched{C::mountainBike, C::kidsCup, C::atletisme, C::triatlo, C::duatlo}; ///< to the full distance
inline constexpr Rule tiedByTotalTime{{T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups}, {C::descens}};
// clang-format on
}
