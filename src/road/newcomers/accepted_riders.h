#pragma once
#include "road/arrivals/list_in_work.h"
#include "road/notices/entry_notices.h"
#include "road/notices/official.h"

namespace road {

/// Who carries the bib that was accepted last, as they were then; and why others are not accepted.
class AcceptedRiders {
public:
    using Row = racedata::Arrivals::Row;
    using Rows = racedata::Arrivals::Rows;

    AcceptedRiders(ArrivalBook& book, const EnteredRiders& entered, const ListInWork& list, const Official& official,
        EntryNotices& notices);

    /// Several where a team rides under it; nobody where nothing is to be done.
    const Rows& riders() const { return riders_; }
    /// Another computer may have entered him since.
    bool isStillSo(int dorsal) const;

    /// Nothing for a bib that may be entered. Asks when its rider has arrived already.
    std::optional<Objection> comprobacions(const Key& key);
    /// It has been checked before.
    void accept(int dorsal);
    /// Whose time may stand in place of a bib: that of the chosen row, else the latest one.
    Row finishBefore() const;

private:
    const racedata::Arrivals& arrivals() const { return book_.arrivals(); }
    /// For the question whether he is meant once more.
    QString whatBecomesOfArrival(const racedata::Finisher& rider) const;
    std::optional<Objection> objectionToBib(int dorsal);
    Objection objectionToText(const QString& text) const;

    ArrivalBook& book_;
    const EnteredRiders& entered_;
    const ListInWork& list_;
    const Official& official_;
    EntryNotices& notices_;
    Rows riders_;
};

}
