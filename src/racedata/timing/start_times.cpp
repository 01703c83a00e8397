#include "racedata/timing/start_times.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

std::span<Starter* const> groupAt(std::span<Starter* const> list, size_t from, size_t count)
{
    return list.subspan(from, std::min(count, list.size() - from));
}

void startTogether(std::span<Starter* const> list, int serie, size_t from, size_t count, RaceTime start)
{
    for (Starter* starter : groupAt(list, from, count))
        starter->setStart(serie, start);
}

/// Of the first of them who has one.
std::optional<RaceTime> startOfGroup(std::span<Starter* const> list, int serie, size_t from, size_t count)
{
    for (const Starter* starter : groupAt(list, from, count))
        if (const auto start = starter->start(serie))
            return start;
    return {};
}

}

int StartGroups::firstSize(size_t riders) const
{
    const int leftOver = size > 0 && leftOverFirst ? int(riders) % size : 0;
    return leftOver > 0 ? leftOver : std::max(size, 1);
}

void tempsSortidaCRI(
    std::span<Starter* const> list, int serie, size_t from, RaceTime first, const StartIntervals& intervals)
{
    const StartGroups& groups = intervals.groups;
    const int together = std::max(groups.size, 1);
    // The first of the last riders follows at the plain interval; a group that he leads does not.
    const int widerFrom = int(list.size()) - intervals.lastRiders + (groups.size > 0 ? 0 : 1);

    RaceTime start = first;
    int count = from == 0 ? groups.firstSize(list.size()) : together;
    for (size_t place = from; place < list.size();) {
        startTogether(list, serie, place, size_t(count), start);
        place += size_t(std::exchange(count, together));
        start += int(place) >= widerFrom ? intervals.lastInterval : intervals.interval;
    }
}

void retardaSortides(
    std::span<Starter* const> list, int serie, size_t from, RaceTime first, RaceTime delay, StartGroups groups)
{
    if (from >= list.size())
        return;
    const bool inGroups = groups.size > 0 && serie != 2;
    const size_t together = inGroups ? size_t(groups.size) : 1;

    const size_t delayed = inGroups && from == 0 ? size_t(groups.firstSize(list.size())) : together;
    const auto freed = startOfGroup(list, serie, from, delayed);
    startTogether(list, serie, from, delayed, first);
    for (size_t place = from + delayed; place < list.size(); place += together) {
        // Behind a gap the next group counts from the start that the delayed one has left free.
        const bool isNextGroup = inGroups && from > 0 && place == from + delayed;
        const auto start = isNextGroup && freed ? freed : startOfGroup(list, serie, place, together);
        for (Starter* starter : groupAt(list, place, together))
            if (starter->start(serie))
                starter->setStart(serie, *start + delay);
    }
}

}
