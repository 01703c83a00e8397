#include "racedata/timing/start_times.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

void startTogether(std::span<Starter* const> list, int serie, size_t from, size_t count, RaceTime start)
{
    for (Starter* starter : list.subspan(from, std::min(count, list.size() - from)))
        starter->setStart(serie, start);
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
    const auto formerStart = [&](size_t place) { return list[place]->start(serie).value_or(RaceTime()); };

    const RaceTime freed = formerStart(from);
    const size_t delayed = inGroups && from == 0 ? size_t(groups.firstSize(list.size())) : together;
    startTogether(list, serie, from, delayed, first);
    for (size_t place = from + delayed; place < list.size(); place += together) {
        // The next group counts from the start that the delayed one has left free.
        const bool isNextGroup = inGroups && place == from + delayed;
        startTogether(list, serie, place, together, (isNextGroup ? freed : formerStart(place)) + delay);
    }
}

}
