#pragma once
#include "capture/reads/stored_reads.h"
#include "mtb/race/lap_race.h"

#include <QHash>

namespace mtb {

/// Takes passes from the times of earlier starts to those of the present one. A pass has two: its mark says when the
/// key or the chip came, and its time is what counts. That may be the clock's by any start since the race began, or
/// none of them: typed, or of a file.
class NewTimes {
public:
    /// The clock runs by the new start; `reads` still have their earlier times. Those without a time of day keep them.
    NewTimes(const LapRace& race, const std::vector<capture::StoredRead>& reads);

    /// False when the same hour was typed again.
    bool areOthers() const { return shifts_ != std::vector{common::RaceTime()}; }

    /// Returns what the mark said by the earlier start; nothing for a pass that the clock has not timed.
    std::optional<common::RaceTime> giveMark(DadesPas& pass) const;
    /// The mark and the time, for one pass after the other in their order. False for one that keeps its time.
    bool give(DadesPas& pass);

private:
    struct Read {
        common::RaceTime before;
        std::optional<common::RaceTime> now;
    };

    std::optional<common::RaceTime> newTime(common::RaceTime time, common::RaceTime own);
    std::optional<common::RaceTime> newTimeOfClock(common::RaceTime time, common::RaceTime own) const;

    const LapOptions& options_;
    std::vector<common::RaceTime> shifts_; ///< of each earlier start; by the first one the passes are marked
    QHash<QString, Read> reads_; ///< by the marks of their passes
    std::optional<common::RaceTime> timeAhead_;
    std::optional<common::RaceTime> newTimeAhead_;
};

}
