#pragma once
#include "common/race/race.h"

#include <set>

namespace racedata {

/// The ids of those who have withdrawn.
std::set<int> withdrawnRiders(const platform::Database& riders);

/// Stands around whatever may take back a withdrawal from a race in which riders start one after another. Whoever comes
/// back with a time has arrived, and starts last in the second run of a downhill if that was drawn up without him.
class ReturnedStarters {
public:
    explicit ReturnedStarters(platform::Transaction& riders);

    /// After the change, before its commit. True when somebody has come back.
    bool follow(const common::Race& event);

private:
    platform::Transaction& riders_;
    std::set<int> before_; ///< ids
};

}
