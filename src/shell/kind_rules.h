#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace shell::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule withTimeTrialTiming{{T::contrarrellotgeIndividual, T::contrarrellotgeEquips, T::gynkama, T::contrarrellotgeGrups}, {C::descens}};
inline constexpr Rule withoutTiming{C::escoles};
// clang-format on
}
