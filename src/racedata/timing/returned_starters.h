#pragma once
#include "common/race/race.h"

#include <set>

namespace racedata {

/// The ids of those who have withdrawn.
std::set<int> withdrawnRiders(const platform::Database& riders);

/// Whoever came by a time of the first run of a downhill after the second was drawn up starts last in that one. Gives
/// their bibs.
QStringList startLatecomers(platform::Transaction& riders, const common::Race& event);

/// Stands around whatever may take back a withdrawal, or bring a time of the first run. Where riders start one after
/// another, whoever comes back with a time has arrived, and without one he starts like a latecomer too; in a lap race
/// he has what his laps say.
class ReturnedStarters {
public:
    explicit ReturnedStarters(platform::Transaction& riders);

    /// After the change, before its commit. True when it has changed riders itself.
    bool follow(const common::Race& event);

private:
    platform::Transaction& riders_;
    std::set<int> before_; ///< ids
};

}
