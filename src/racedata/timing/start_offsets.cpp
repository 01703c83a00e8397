#include "racedata/timing/start_offsets.h"

#include "platform/failure.h"
#include "racedata/texts.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

constexpr RaceTime tenHours(10 * 3600 * 1000LL);

RaceTime secondsOf(int seconds)
{
    return RaceTime(seconds * 1000LL);
}

/// One digit for the hours.
QString offsetText(RaceTime offset)
{
    if (offset >= tenHours)
        throw platform::Failure(text::startOffsetTooLong);
    return offset.text().right(7);
}

RaceTime offsetOf(const Rider& rider)
{
    return *RaceTime::stored(u'0' + rider.difTemps);
}

void posarOrdre(std::vector<Rider>& riders, const StartOffsets& offsets)
{
    const int count = int(riders.size());
    for (int i = 0; i < count; ++i) {
        using Numbers = StartOffsets::Numbers;
        const int place = offsets.numbers == Numbers::downwards ? count - i : i + 1;
        riders[size_t(i)].orden = offsets.numbers == Numbers::none ? 0 : offsets.number + place;
    }
}

/// A time less the offset; no time and times shorter than it stay.
QString reduced(const QString& text, RaceTime offset)
{
    const auto time = text.isEmpty() ? std::nullopt : RaceTime::stored(text);
    return time && *time >= offset ? (*time - offset).text() : text;
}

}

void posarTempsSortida(std::vector<Rider>& riders, const StartOffsets& offsets)
{
    const auto isFirst = [&](const Rider& rider) { return !offsets.fromId || rider.id == offsets.fromId; };
    const auto first = std::find_if(riders.begin(), riders.end(), isFirst);
    const bool sameForAll = offsets.kind == StartOffsets::Kind::sameForAll;
    const RaceTime interval = secondsOf(offsets.interval);
    RaceTime next = sameForAll || first != riders.begin() ? interval : offsets.first;
    if (!sameForAll && first != riders.begin())
        next = next + offsetOf(*std::prev(first));
    if (offsets.fromId)
        next = next + secondsOf(offsets.skip * 60);
    for (auto rider = first; rider != riders.end(); ++rider) {
        rider->difTemps = offsetText(next);
        if (!sameForAll)
            next = next + interval;
    }
    if (!sameForAll)
        posarOrdre(riders, offsets);
}

void restaDifTemps(std::vector<Rider>& riders)
{
    for (Rider& rider : riders) {
        const RaceTime offset = offsetOf(rider);
        const QString temps = reduced(rider.temps, offset);
        if (temps == rider.temps)
            continue;
        rider.temps = temps;
        rider.tempsTotal = reduced(rider.tempsTotal, offset);
    }
}

}
