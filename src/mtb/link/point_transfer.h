#pragma once
#include "mtb/link/three_lists.h"
#include "mtb/passes/pass_registration.h"

#include <set>

namespace mtb {

/// Brings the passes of a point on the course here, a few at a time, as its computer takes them: whatever is new there,
/// also in the middle of the list, and what is put right or deleted there. What is corrected or deleted here stays so.
/// The first transfer begins behind the last pass that both lists have, each later one where the one before was
/// stopped. A reserve computer that takes over there brings what nobody has seen yet; times that have come before stay.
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
        /// Bibs that are no longer there, but stay here: only a single pass is deleted after another computer, as an
        /// official does it. When several go at once, the lap may have been started again there.
        std::vector<int> onlyHere;
        /// Both bibs of passes that were put right here and there, each in another way: they stand in the list now.
        std::vector<int> disputed;
    };
    /// `there` is the whole list there. The list here must have been read again in the same turn: what comes in has its
    /// place in it as another console has left it.
    Taken take(LapRace& race, PassRegistration& registration, const LapPasses& there);
    /// Some of the list that was seen last still wait for their turn.
    bool hasMore() const { return hasMore_; }

private:
    /// The clock there was put right: what was seen has other times.
    int followClock(LapRace& race, const LapPasses& moved);
    void takeCorrections(LapRace& race, const LapPasses& here, std::vector<PassInThree>& passes, Taken& taken) const;
    void takeDeletion(LapRace& race, const LapPasses& here, std::vector<PassInThree>& passes, Taken& taken) const;
    std::set<const DadesPas*> takeNew(
        LapRace& race, PassRegistration& registration, const std::vector<PassInThree>& passes, Taken& taken) const;
    void remember(const LapRace& race, const LapPasses& there, const std::set<const DadesPas*>& waiting);

    int lap_;
    /// Those there that are dealt with; nothing before the first look. They are kept in a file as well.
    std::optional<LapPasses> known_;
    bool hasMore_ = false;
};

}
