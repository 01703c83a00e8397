#include "racedata/timing/start_times.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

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

}

QString clockFile(const QString& raceFolder, int serie)
{
    return platform::joined(raceFolder, serie == 2 ? "CRI2.dat" : "CRI.dat");
}

std::optional<RaceTime> hourIn(const QString& line)
{
    return RaceTime::parse(QString(line.trimmed() + ":00"));
}

std::optional<RaceTime> hourOfFirstStart(const common::Race& race)
{
    return hourIn(platform::linesIn(race.file(files::startData)).value(0));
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
    const auto freed = list[from]->start(serie);
    const auto behind = list.subspan(from + 1);
    const auto isOther = [&](const Starter* starter) { return starter->start(serie).value_or(*freed) != *freed; };
    std::optional<RaceTime> next; // start of the group behind his
    if (inGroups && from > 0 && freed)
        if (const auto found = std::ranges::find_if(behind, isOther); found != behind.end())
            next = (*found)->start(serie);

    list[from]->setStart(serie, first);
    for (Starter* starter : behind) {
        const auto start = starter->start(serie);
        // Once somebody has left the list or joined it groups differ in size, but not in their starts.
        if (inGroups && start && start == freed)
            starter->setStart(serie, first);
        else if (start) // behind a gap the next group counts from the start that the delayed one has left free
            starter->setStart(serie, (start == next ? *freed : *start) + delay);
    }
}

}
