#pragma once
#include "capture/reads/chip_read.h"
#include "timetrial/timing/timekeeper.h"

#include <set>

namespace timetrial {

inline const QString listedReadsFile = "Cronotec.dat"; ///< in the race's folder: those that the window shows

/// Reads of chips as times at the point in work. The operator's bib stays in its box meanwhile. A read that comes again
/// after a power cut is known by its bib and time. All are listed, but for a chip that is read again at once; which of
/// them is the arrival of a rider, see Crossing. Where riders had exchanged their chips, reads that come again go to
/// the right one, but for a first run that is over.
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
    /// With their bibs, up to those that wait for the clock.
    std::vector<CapturedTime> timesOf(const std::vector<capture::ChipRead>& reads, Result& result) const;
    /// What was taken for somebody else goes to whoever carries the chip now, or is no longer offered where the run
    /// keeps it. Gives what the operator must know.
    QString settleWithOthers(std::vector<CapturedTime>& offered);
    /// All of them, as long as those others do not come with the same read again.
    std::vector<ReadOfAnother> takenForOthers(const std::vector<CapturedTime>& offered);
    void leaveOut(std::vector<CapturedTime>& offered, const std::vector<ReadOfAnother>& ofOthers) const;
    /// Who carries the chip now had not left then: it was the other one's until he had arrived.
    bool wasHandedOn(const CapturedTime& now) const;
    /// Who got a time, and what the operator must know.
    void tell(Result& result, const std::vector<CapturedTime>& counting, const Taken& taken);
    /// By the race clock. A read that gives none is noted in the result.
    std::optional<RaceTime> readingOf(const capture::ChipRead& read, Result& result) const;
    int dorsalOf(const capture::ChipRead& read) const;
    /// Of a rider who carries a chip; in a trial of teams it is that of his team.
    int bibOf(const platform::Row& rider) const;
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
    std::set<CapturedTime> own_ = {}; ///< all reads so far: two riders may cross the line abreast
};

}
