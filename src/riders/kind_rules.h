#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that this room and the main window ask, one line a rule; `rules::` also finds the
/// common ones.
namespace riders::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule repeatedBibsOffered{T::contrarrellotgeEquips};
inline constexpr Rule withTimeTrialTiming{{T::contrarrellotgeIndividual, T::contrarrellotgeEquips, T::gynkama, T::contrarrellotgeGrups}, {C::descens}};
inline constexpr Rule withoutTiming{C::escoles}; ///< neither of laps nor of time trials
inline constexpr Rule bibsAreNotCheckedOnLeaving{C::escoles, C::pista};
inline constexpr Rule teamsHaveAnySize{T::resistencia};
inline constexpr Rule withUciRegistration{C::mountainBike, C::cicloCross};
// clang-format on
}
