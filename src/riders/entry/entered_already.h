#pragma once
#include "riders/rider_table.h"

namespace riders {

/// Who of a race is this very rider, though under other keys: the licence of one is the identity number of the other,
/// or the licence file gave one of them the other's identity number.
std::optional<racedata::Rider> enteredUnderAnotherKey(const RiderTable& race, const racedata::Rider& rider);
/// Who else of the race is called so.
std::optional<racedata::Rider> namesakeOf(const RiderTable& race, const racedata::Rider& rider);
/// Tells the operator who that is.
QString whoIsEntered(const racedata::Rider& other);

}
