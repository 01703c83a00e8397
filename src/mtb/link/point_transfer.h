#pragma once
#include "common/race/race_clock.h"
#include "mtb/link/three_lists.h"
#include "mtb/passes/pass_registration.h"

namespace mtb {

/// Brings the passes of a point on the course here, a few at a time, as its computer takes them. What has changed there
/// since its list was seen changes here too, and what was changed here stays:
///
///     seen      there     here      becomes
///     1 2       1 2 3     1 2       1 2 3      3 has passed
///     1 3       1 2 3     1 3       1 2 3      2 was put in
///     1 8 3     1 2 3     1 8 3     1 2 3      a bib was put right
///     1 2 3     1 3       1 2 3     1 3        2 was deleted
///     1 2 3     1 2 3 4   1 3       1 3 4      2 was deleted here
///     1 2       1 4       1 5       1 5 4      a bib was put right in both: the operator is told
///     1 2 3 4   1 4       1 2 3 4   1 2 3 4    several have gone: the operator is told
///
/// The first transfer begins behind the last pass that both lists have, each later one where the one before was
/// stopped. All times are those that stand there now: also after its clock was put right, or another computer has taken
/// over.
class PointTransfer {
public:
    /// While the lap is in work, so many at once: the keys come in between.
    static constexpr size_t mostAtOnce = 4;

    explicit PointTransfer(int lap)
        : lap_(lap)
    {
    }

    int lap() const { return lap_; }

    struct Taken {
        int passes = 0; ///< that came in or changed; 0 once it is all here
        /// Passes that are no longer there, but stay here: only a single one is deleted after the point, as an official
        /// does it, and those without a bib ahead of one that is still there. When several go at once, the lap may have
        /// been started again there, or another computer have taken over that has missed them.
        LapPasses onlyHere;
        /// Both bibs of passes that were put right here and there, each in another way: they stand in the list now.
        std::vector<int> disputed;
    };
    /// `there` is the whole list there, and `clock` the start of its clock, read after it. The list here must have been
    /// read again in the same turn: what comes in has its place in it as another console has left it.
    Taken take(LapRace& race, PassRegistration& registration, const LapPasses& there,
        const std::optional<common::ClockStart>& clock = {});
    /// Some of the list that was seen last still wait for their turn.
    bool hasMore() const { return hasMore_; }

private:
    /// What is dealt with of the list there. It is kept in files as well.
    struct Seen {
        LapPasses passes;
        std::vector<common::RaceTime> starts; ///< when the clock read zero by which they were timed: one of these hours

        static Seen before(const LapRace& race, int lap);
        void store(const LapRace& race, int lap) const;
    };

    int lap_;
    std::optional<Seen> seen_; ///< nothing before the first look
    bool hasMore_ = false;
};

}
