#include "road/notices/moved_limit.h"

#include "platform/text/listed.h"
#include "road/texts.h"

#include <set>

namespace road {

namespace {

/// Of `many` it says first how many they are, as not all may be listed.
QString remarkOnBibs(const std::set<int>& bibs, const platform::Text& few, const platform::Text& many)
{
    constexpr size_t seenAtAGlance = 4;
    if (bibs.empty())
        return {};
    const QString listed = platform::listed(bibs);
    return bibs.size() <= seenAtAGlance ? few.with(listed) : many.with(int(bibs.size()), listed);
}

}

MovedLimit::MovedLimit(const ArrivalBook& book)
    : book_(book)
{
    for (const auto& rider : book.arrived())
        before_[rider->id] = rider->retirat;
}

QString MovedLimit::remark(int dorsal) const
{
    std::set<int> putOut, takenIn;
    for (const auto& rider : book_.arrived())
        if (const auto was = before_.find(rider->id);
            rider->dorsal != dorsal && was != before_.end() && was->second != rider->retirat)
            (rider->retirat == racedata::Status::outsideLimit ? putOut : takenIn).insert(rider->dorsal);
    return (remarkOnBibs(putOut, text::limitPutsOut, text::limitPutsManyOut) + u' '
        + remarkOnBibs(takenIn, text::limitTakesIn, text::limitTakesManyIn))
        .trimmed();
}

}
