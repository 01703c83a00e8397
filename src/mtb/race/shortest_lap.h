#pragma once
#include "mtb/race/field.h"
#include "mtb/race/lap_book.h"
#include "mtb/race/lap_options.h"

namespace mtb {

/// Tells a lap from a bib that was typed or read again. It is as long as the options say, but children run the last leg
/// of a triathlon in a minute: there, unless another one was chosen, a rider's time so far tells how short it may be.
/// Refers to what it is made of, which must not change meanwhile; the passes are read once somebody comes so early.
class ShortestLap {
public:
    ShortestLap(
        const std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options);

    const LapOptions& options() const { return options_; }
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

    const std::vector<Rider>& riders_;
    const LapBook& book_;
    const TimedRace& timed_;
    const LapOptions& options_;
    mutable std::optional<LastLeg> lastLeg_;
};

}
