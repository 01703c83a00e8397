#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace capture::rules {
using common::Rule;
using namespace common::rules;

inline constexpr Rule ridersReturnSoon{
    C::mountainBike, C::kidsCup, C::cicloCross}; ///< past the mat again within seconds
}
