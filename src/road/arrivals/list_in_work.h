#pragma once
#include "road/arrivals/entered_riders.h"

namespace road {

/// The toolbar's modes. Each works on the rider of the current row, and again on every row that
/// is chosen while it lasts.
enum class EntryMode { finishes, edit, remove, insert, time, laps, tie, withdrawn, bonus, penalty };

/// What the official sees of the riders who have been entered, and what he is doing there.
class ListInWork {
public:
    using Row = racedata::Arrivals::Row;
    using Rows = racedata::Arrivals::Rows;

    ListInWork(const ArrivalBook& book, const EnteredRiders& entered);

    EntryMode mode = EntryMode::finishes;
    bool showsWithdrawn = false; ///< in place of the arrivals
    int current = 0; ///< id of the current row's rider

    Rows rows() const;
    /// The last one unless another is chosen; -1 in an empty list.
    int currentRow() const;
    Row currentRider() const;
    /// -1 when the bib does not stand in the list.
    int rowOf(int dorsal) const;

    /// A pressed mode works on riders in the list.
    bool corrects() const;
    bool inserts() const { return mode == EntryMode::insert; }
    bool givesSeconds() const { return mode == EntryMode::bonus || mode == EntryMode::penalty; }
    /// The id of the arrival in front of whom the next rider is inserted; 0 where he comes in now.
    int before() const { return inserts() ? current : 0; }

private:
    const ArrivalBook& book_;
    const EnteredRiders& entered_;
};

}
