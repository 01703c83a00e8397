#include "racedata/timing/start_offsets.h"

#include "platform/failure.h"
#include "racedata/texts.h"
#include "racedata/timing/time_text.h"

#include <algorithm>
#include <set>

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

void posarOrdre(std::vector<Rider>& riders, const StartOffsets& offsets)
{
    const int count = int(riders.size());
    for (int i = 0; i < count; ++i) {
        using Numbers = StartOffsets::Numbers;
        const int place = offsets.numbers == Numbers::downwards ? count - i : i + 1;
        riders[size_t(i)].orden = offsets.numbers == Numbers::none ? 0 : offsets.number + place;
    }
}

/// The clock of a time trial has worked out his time from his own start.
bool isTimedFromStart(const Rider& rider)
{
    return !rider.tempsSortida.isEmpty() && !rider.tempsArribada.isEmpty();
}

/// When he crossed the line, by the clock that all share.
std::optional<RaceTime> crossingOf(const Rider& rider)
{
    return rider.tempsArribada.isEmpty() ? timeOfText(rider.temps, rider.centesimes)
                                         : RaceTime::stored(rider.tempsArribada);
}

}

RaceTime offsetOf(const Rider& rider)
{
    return *RaceTime::stored(u'0' + rider.difTemps);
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

void takeOffsetOff(Rider& rider)
{
    const auto time = timeOfText(rider.temps, rider.centesimes);
    const auto crossed = crossingOf(rider);
    if (!time || !crossed || isTimedFromStart(rider))
        return;
    const RaceTime ridden = *crossed - offsetOf(rider);
    if (ridden.isNegative() || ridden.seconds() == time->seconds())
        return;
    rider.tempsArribada = crossed->textWithThousandths();
    rider.temps = ridden.text();
    if (const auto total = timeOfText(rider.tempsTotal))
        rider.tempsTotal = (*total + ridden - *time).text();
}

void restaDifTemps(std::vector<Rider>& riders)
{
    for (Rider& rider : riders)
        takeOffsetOff(rider);
}

std::vector<int> withOffsetLeft(const std::vector<Rider>& riders)
{
    std::vector<Rider> after = riders;
    restaDifTemps(after);
    std::vector<int> dorsals;
    for (size_t i = 0; i < riders.size(); ++i)
        if (after[i].temps != riders[i].temps)
            dorsals.push_back(riders[i].dorsal);
    std::ranges::sort(dorsals);
    return dorsals;
}

std::map<QString, RaceTime> commonOffsets(const std::vector<Rider>& riders)
{
    std::map<QString, std::map<RaceTime, int>> categories;
    for (const Rider& rider : riders)
        ++categories[rider.categoria][offsetOf(rider)];
    std::map<QString, RaceTime> common;
    for (const auto& [category, starts] : categories) {
        int count = 0;
        for (const auto& [offset, started] : starts)
            count += started;
        for (const auto& [offset, started] : starts)
            if (started > 1 && 2 * started > count)
                common[category] = offset;
    }
    return common;
}

std::vector<int> withOtherOffset(const std::vector<Rider>& riders)
{
    const auto offsets = commonOffsets(riders);
    std::set<RaceTime> all;
    for (const auto& [category, offset] : offsets)
        all.insert(offset);
    std::map<QString, int> sizes;
    for (const Rider& rider : riders)
        ++sizes[rider.categoria];

    std::vector<int> dorsals;
    for (const Rider& rider : riders) {
        const auto common = offsets.find(rider.categoria);
        const bool isAmongFew = common == offsets.end() && sizes[rider.categoria] <= 2 && all.size() == 1;
        if (isAmongFew ? *all.begin() != offsetOf(rider) : common != offsets.end() && common->second != offsetOf(rider))
            dorsals.push_back(rider.dorsal);
    }
    std::ranges::sort(dorsals);
    return dorsals;
}

}
