#pragma once
#include "common/values/times.h"
#include "racedata/laps/lap_setup.h"

namespace racedata {

struct Rider;

/// When the riders of a lap race start, as its own set-up gives it to their categories. Values only, for any thread.
class GroupStarts {
public:
    /// Of nobody, as where no set-up is stored, or riders start one by one.
    GroupStarts() = default;
    static GroupStarts of(const common::Race& race);

    bool areSetUp() const { return !groups_.empty(); }
    /// Behind the first start. Nothing for who rides in none of the groups.
    std::optional<common::RaceTime> offsetOf(const Rider& rider) const;

private:
    std::vector<LapGroup> groups_;
    bool areCategoriesRepeated_ = false; ///< then riders name their group
};

}
