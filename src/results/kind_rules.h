#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace results::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule teamsAreNotRanked{T::contrarrellotgeEquips, T::teamRelay, T::skySpeed}; ///< from the results of their riders
inline constexpr Rule withoutCategoryClassification{T::eliminacio, T::teamRelay, T::skySpeed};
inline constexpr Rule withTeamBreakdown{C::mountainBike}; ///< which riders count for each team
inline constexpr Rule reportsJoined{C::mountainBike, C::kidsCup, C::cicloCross, C::atletisme}; ///< of all races of an event
inline constexpr Rule reportsJoinedOnCircuit{C::escoles};
inline constexpr Rule isSchoolsRace{C::escoles}; ///< riders beyond the scale get its further points; nobody scores without arriving
// clang-format on
}
