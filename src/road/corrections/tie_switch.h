#pragma once
#include "road/arrivals/arrival_book.h"

namespace road {

/// Ties an arrival with the one ahead, or parts them. A second press takes back the first, with whatever that did to
/// others.
class TieSwitch {
public:
    /// Gives whom he parts who were tied until now; mostly nothing.
    QString press(ArrivalBook& book, const racedata::Arrivals::Row& rider);

private:
    int rider_ = 0; ///< whom the last press has changed
    racedata::Arrivals before_;
    racedata::Arrivals after_;
};

}
