#pragma once
#include "mtb/race/race_so_far.h"

namespace mtb {

/// Tells a lap from a bib that was typed or read again. It is as long as the options say, but children run the last leg
/// of a triathlon in a minute: there, unless another one was chosen, a rider's time so far tells how short it may be.
/// The passes are read once somebody comes so early.
class ShortestLap {
public:
    explicit ShortestLap(const RaceSoFar& race);

    const LapOptions& options() const { return race_.options; }
    /// For a rider who began his lap then.
    common::RaceTime from(common::RaceTime begin, int dorsal) const;
    bool isLapBetween(common::RaceTime begin, common::RaceTime end, int dorsal) const;

private:
    struct LastLeg {
        QHash<int, common::RaceTime> starts; ///< by bib
        QHash<int, common::RaceTime> begins; ///< by bib, from his start: with his last pass but one
        common::RaceTime usualBegin = common::wholeDay; ///< for whoever was missed before; a third of all are there
    };
    LastLeg readLastLeg() const;

    const RaceSoFar race_;
    mutable std::optional<LastLeg> lastLeg_;
};

}
