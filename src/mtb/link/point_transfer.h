#pragma once
#include "mtb/passes/pass_registration.h"

#include <map>

namespace mtb {

/// Brings the passes of a point on the course here, a few at a time, as its computer takes them. It goes on from the
/// last real pass here, and then takes whatever is new there, also in the middle of the list, and what is put right or
/// deleted there. What is corrected or deleted here stays so.
class PointTransfer {
public:
    /// While the lap is in work, so many at once: the keys come in between.
    static constexpr size_t mostAtOnce = 4;

    explicit PointTransfer(int lap)
        : lap_(lap)
    {
    }

    int lap() const { return lap_; }
    /// `there` is the whole list there. Returns how many passes came in or changed; 0 once it is all here.
    int take(LapRace& race, PassRegistration& registration, const LapPasses& there);
    /// Some of the list that was seen last still wait for their turn.
    bool hasMore() const { return hasMore_; }

private:
    using Key = std::pair<int, QString>; ///< bib and time
    static Key keyOf(const DadesPas& pass) { return {pass.Dorsal, pass.Temps}; }
    static size_t alignedWith(const LapPasses& here, const LapPasses& there);
    LapPasses freshOf(const LapPasses& there) const;
    /// How many of the passes that are dealt with are no longer there.
    std::map<Key, int> goneFrom(const LapPasses& there) const;
    int takeCorrectedBibs(LapRace& race, const LapPasses& there, LapPasses& fresh);
    int takeCorrectedTimes(LapRace& race, const LapPasses& there, LapPasses& fresh);
    int takeDeletions(LapRace& race, const LapPasses& there);

    int lap_;
    std::map<Key, int> known_; ///< how many of each there are dealt with; empty until the two lists are aligned
    bool hasMore_ = false;
};

}
