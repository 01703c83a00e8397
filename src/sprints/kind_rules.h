#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace sprints::rules {
using common::Rule;
using namespace common::rules;

inline constexpr Rule withFixedTieBreak{C::escoles, C::kidsCup}; ///< always sprints won, then second places
}
