#pragma once
#include "capture/reads/chip_read.h"
#include "timetrial/timing/timekeeper.h"

namespace timetrial {

/// Reads of chips as times at the point in work. The operator's bib stays in its box meanwhile. A read that comes again
/// after a power cut is known by its bib and time. A rider keeps the first time that can be a finish: who rolls over
/// the mat as he leaves, or crosses it again on his way to the car, is only listed, and a chip that is read again at
/// once not even that. Who has withdrawn may roll home over the mat: he gets no time either, unless by hand.
class ChipTimes {
public:
    /// With `onlyBibs` the riders get no times: the list says who has come.
    ChipTimes(Trial& trial, Timekeeper& timekeeper, bool onlyBibs);

    struct Result {
        int count = 0; ///< of the first reads; the others wait for the clock
        std::vector<CapturedTime> times = {}; ///< what was new
        std::vector<Row> starters = {}; ///< who got one
        QString remark = {}; ///< what the operator must know
        int beforeStart = 0; ///< reads that give none
        QStringList unreadable = {}; ///< those without a time
    };
    Result take(const std::vector<capture::ChipRead>& reads);

private:
    /// The new times go into the list, and with those that are overdue to their riders; the later ones stay there.
    void give(Result& result, std::vector<CapturedTime> overdue, const std::vector<CapturedTime>& later);
    /// By the race clock. A read that gives none is noted in the result.
    std::optional<RaceTime> readingOf(const capture::ChipRead& read, Result& result) const;
    bool mayBeDeparture(RaceTime sinceStart) const;
    CapturedTime lastInList() const;
    int dorsalOf(const capture::ChipRead& read) const;
    bool isKnown(const CapturedTime& time) const;

    Trial& trial_;
    Timekeeper& timekeeper_;
    bool onlyBibs_;
    std::optional<racedata::TimingPoint> at_ = {}; ///< where the last reads were taken
    CapturedTime previous_ = {}; ///< the last read there
};

}
