#pragma once
#include "platform/machine/clock.h"
#include "road/arrival_book.h"

namespace road {

/// The riders whom one window has entered at the finish, in that order. Those of a whole event come in among each
/// other, whichever race they ride in.
class EnteredRiders {
public:
    using Row = racedata::Arrivals::Row;

    EnteredRiders(const ArrivalBook& book, const platform::Clock& clock);

    void add(int id, bool tied);

    /// Nobody when he is not among the arrivals any more.
    Row latest() const;
    /// One has been entered just now: whoever comes next rides in his group.
    bool areInABunch() const;
    /// The last of them who is still among the arrivals.
    Row lastLeft() const;
    /// Whose time the next one may have.
    Row lastToArrive() const;
    /// Not the one of `lastToArrive`. As long as nobody was entered here, all that tells is whether the races have come
    /// in among each other: else they may have started at different hours.
    bool mayHaveOtherClock(int dorsal) const;
    /// Somebody of another race came in apart since the last one of his own.
    bool isCutOffFromHisRace(int dorsal) const;

private:
    struct Entered {
        int id;
        bool tied; ///< whatever became of it since
    };

    const ArrivalBook& book_;
    const platform::Clock& clock_;
    std::vector<Entered> entered_;
    std::optional<std::chrono::milliseconds> latestAt_;
};

}
