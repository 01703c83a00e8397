#include "road/arrivals/list_in_work.h"

#include <algorithm>

namespace road {

ListInWork::ListInWork(const ArrivalBook& book, const EnteredRiders& entered)
    : book_(book)
    , entered_(entered)
{
}

ListInWork::Rows ListInWork::rows() const
{
    return showsWithdrawn ? book_.arrivals().withdrawn() : entered_.list().rows();
}

int ListInWork::currentRow() const
{
    const Rows shown = rows();
    const auto found = std::ranges::find(shown, current, [](const Row& row) { return row->id; });
    return found == shown.end() ? int(shown.size()) - 1 : int(found - shown.begin());
}

ListInWork::Row ListInWork::currentRider() const
{
    const int row = currentRow();
    return row < 0 ? nullptr : rows()[size_t(row)];
}

int ListInWork::rowOf(int dorsal) const
{
    const Rows shown = rows();
    const auto found = std::ranges::find(shown, dorsal, [](const Row& row) { return row->dorsal; });
    return found == shown.end() ? -1 : int(found - shown.begin());
}

bool ListInWork::corrects() const
{
    return mode != EntryMode::finishes && mode != EntryMode::withdrawn && !inserts();
}

}
