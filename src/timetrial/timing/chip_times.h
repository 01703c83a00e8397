#pragma once
#include "capture/reads/chip_read.h"
#include "timetrial/timing/timekeeper.h"

namespace timetrial {

/// Reads of chips as times at the point in work. The operator's bib stays in its box meanwhile. A read that comes again
/// after a power cut is known by its bib and time. A rider keeps the first time that can be a finish: who rolls over
/// the mat as he leaves, or crosses it again on his way to the car, is only listed, and a chip that is read again at
/// once not even that. Who has withdrawn may roll home over the mat: he gets no time either, unless by hand. A read
/// that is too early for the kilometres gives one as soon as they are put right, or his start.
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
    /// What a read is to its rider.
    enum class Meaning {
        finish,
        passing, ///< as he leaves, or behind the first of his team
        tooEarly, ///< for a finish: see Crossing
        withdrawn,
        again,
        other, ///< nobody's, or before his start
    };
    struct Crossed {
        CapturedTime captured;
        Meaning meaning;
    };
    /// `time` is his with this read, `own` the one that he has.
    Meaning meaningOf(const Starter& starter, std::optional<RaceTime> time, std::optional<RaceTime> own) const;
    /// They count once the start or the kilometres are put right.
    void noteEarly(const std::vector<Crossed>& crossed);
    /// All go into the list, and those that count to their riders, together with what is overdue.
    void give(Result& result, const std::vector<Crossed>& crossed, const std::vector<CapturedTime>& overdue);
    const platform::Text* remarkOn(const Crossed& crossed) const;
    /// By the race clock. A read that gives none is noted in the result.
    std::optional<RaceTime> readingOf(const capture::ChipRead& read, Result& result) const;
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
