#pragma once
#include "mtb/passes/pass_registration.h"

namespace mtb {

/// Brings the passes of a point on the course here, a few at a time, as its computer takes them. It goes on from the
/// last real pass here, and then by the number of passes there, so what is corrected or deleted here stays so.
class PointTransfer {
public:
    /// While the lap is in work, so many at once: the keys come in between.
    static constexpr size_t mostAtOnce = 4;

    explicit PointTransfer(int lap)
        : lap_(lap)
    {
    }

    int lap() const { return lap_; }
    /// `there` is the whole list there. Returns how many passes came in; 0 once it is all here.
    int take(LapRace& race, PassRegistration& registration, const LapPasses& there);
    /// Some of the list that was seen last still wait for their turn.
    bool hasMore() const { return taken_ < seen_; }

private:
    static size_t alignedWith(const LapPasses& here, const LapPasses& there);

    int lap_;
    size_t taken_ = 0; ///< records there that are dealt with; 0 until the two lists are aligned
    size_t seen_ = 0;
};

}
