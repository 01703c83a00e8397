#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace riders::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule teamsHaveAnySize{T::resistencia};
inline constexpr Rule withUciRegistration{C::mountainBike, C::cicloCross};
// clang-format on
}
