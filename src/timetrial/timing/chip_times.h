#pragma once
#include "capture/reads/chip_read.h"
#include "timetrial/timing/timekeeper.h"

namespace timetrial {

inline const QString chipReadsFile = "Cronotec.dat"; ///< in the race's folder: those since the start order was made

/// Reads of chips as times at the point in work. The operator's bib stays in its box meanwhile. A read that comes again
/// after a power cut is known by its bib and time. All are listed, but for a chip that is read again at once; which of
/// them is the arrival of a rider, see Crossing.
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
    /// Who got a time, and what the operator must know.
    void tell(Result& result, const std::vector<CapturedTime>& counting, const Taken& taken);
    /// By the race clock. A read that gives none is noted in the result.
    std::optional<RaceTime> readingOf(const capture::ChipRead& read, Result& result) const;
    int dorsalOf(const capture::ChipRead& read) const;
    CapturedTime lastInList() const;
    bool isSameCrossing(const CapturedTime& previous, const CapturedTime& time) const;
    bool isListed(const CapturedTime& time) const;
    /// Among the reads of his chip; one of nobody is only listed.
    bool isCounted(const CapturedTime& time) const;
    /// Of a read that is not his arrival. Who is still at the line has been named before.
    const platform::Text* remarkOn(const Starter& starter, RaceTime read) const;

    Trial& trial_;
    Timekeeper& timekeeper_;
    bool onlyBibs_;
    bool hasAskedForKilometres_ = false;
    std::optional<racedata::TimingPoint> at_ = {}; ///< where the last reads were taken
    CapturedTime previous_ = {}; ///< the last read there
};

}
