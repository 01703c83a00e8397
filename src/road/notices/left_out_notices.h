#pragma once
#include "road/arrivals/list_in_work.h"
#include "road/keys/keys_in_work.h"
#include "road/notices/entry_notices.h"

namespace road {

/// What the official is told of riders whom the keys have left out.
class LeftOutNotices {
public:
    LeftOutNotices(
        const ArrivalBook& book, const EnteredRiders& entered, const ListInWork& list, EntryNotices& notices);

    void name(const Reading& reading, const KeysInWork& keys);

private:
    /// `isLaps`: the finish that goes on has taken his bib for laps, and may be right.
    void name(const LeftOut& rider, const Key& bib, bool isLaps);
    /// Where Enter was struck twice behind a time, its hundredths pass for the next bib.
    void nameWhoseHundredths(const LeftOut& rider, const QString& bib);

    const ArrivalBook& book_;
    const EnteredRiders& entered_;
    const ListInWork& list_;
    EntryNotices& notices_;
};

}
