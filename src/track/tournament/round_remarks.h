#pragma once
#include "track/tournament/tournament.h"

namespace track {

/// What the official should put right before the round in work is ridden; empty when nothing.
QString remarkOnRiders(const Tournament& tournament);

/// The bibs of those who have finished in no heat of a keirin that is over. They may not have started, and are not in
/// its results.
std::vector<int> withoutPlace(const Tournament& tournament);

/// The bibs of those who have lost a match of a pursuit without a time, while the opponent has one; once its round is
/// closed. They may have been caught, or somebody has passed over the box.
std::vector<int> lostWithoutTime(const Tournament& tournament);

}
