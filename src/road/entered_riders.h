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
    /// Whose time the one with this bib may have.
    Row lastToArrive(int dorsal) const;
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
