#include "timetrial/start/moved_starts.h"

#include "platform/tables/former_files.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/texts.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/timing/time_remarks.h"
#include "timetrial/under_way.h"

#include <algorithm>
#include <ranges>

namespace timetrial {

namespace {

constexpr auto allPoints = std::views::iota(0, racedata::intermediatePoints + 1);

/// At how many points he has a time.
auto timesOf(const Starter& starter, int serie)
{
    return std::ranges::count_if(allPoints, [&](int point) { return starter.time({serie, point}).has_value(); });
}

/// But for the starts of those who stay.
QString moveStarts(
    const Trial& trial, Starters& starters, RaceTime formerFirst, RaceTime first, const std::set<int>& staying)
{
    const int serie = trial.serieActual();
    // Where one of the two clocks counts from 0 and the other one reads the hour, each time shows its own. Whoever has
    // come in by the former one stays with it; whoever is still on his way will come in by the new one.
    constexpr RaceTime longestList = RaceTime::ofSeconds(6 * 3600);
    constexpr RaceTime earlyAtGate = RaceTime::ofSeconds(60);
    const auto [fromZero, byHour] = std::minmax(first, formerFirst);
    const RaceTime readsHour = std::min(fromZero + longestList, byHour - earlyAtGate);
    const auto isByFormer = [&](RaceTime time) { return (time >= readsHour) == (first < formerFirst); };
    // Ahead of the first start a clock that counts from 0 has read nothing.
    const auto moved = [&](RaceTime time) {
        const RaceTime reading = time - formerFirst + first;
        return reading.isNegative() ? time : reading;
    };
    const bool isOtherKind = (first - formerFirst).magnitude() >= longestList;
    const auto moves = [&](const Starter& starter, RaceTime start) {
        if (!isOtherKind)
            return !starter.hasStarted(serie);
        const auto arrival = starter.arrival({serie});
        return isByFormer(start) && !(arrival && isByFormer(*arrival));
    };
    const auto list = racedata::startListOf(starters, serie);
    std::vector<std::pair<const Starter*, std::ptrdiff_t>> timed;
    for (Starter* starter : list) {
        if (const auto times = timesOf(*starter, serie); times > 0)
            timed.emplace_back(starter, times);
        const auto start = starter->start(serie);
        if (!start || !moves(*starter, *start) || staying.contains(starter->id))
            continue;
        starter->setStart(serie, moved(*start));
        for (const int point : allPoints)
            if (const auto passed = starter->arrival({serie, point}); isOtherKind && passed && isByFormer(*passed))
                starter->setArrival({serie, point}, moved(*passed));
    }

    const QString remark = recalculaTemps(trial, list);
    QStringList lost; // they were timed by the former clock
    for (const auto& [starter, times] : timed)
        if (timesOf(*starter, serie) < times)
            lost.append(QString::number(starter->dorsal));
    const auto isByHour = [&](const auto& each) { return isTimedByHour(trial, *each.first); };
    const QString doubt = !lost.isEmpty()      ? text::arrivalsBeforeStart.with(lost.join(", "))
        : std::ranges::any_of(timed, isByHour) ? QString(text::timeReadsHour)
                                               : QString();
    return oneRemark({doubt, remark});
}

}

bool movesClock(const Trial& trial, const DadesCRI& typed)
{
    const auto hasStart = [&trial](const Row& starter) { return starter->start(trial.serieActual()).has_value(); };
    return typed.firstStart() != DadesCRI::read(trial).firstStart() && std::ranges::any_of(trial.startList(), hasStart);
}

bool movesOnlyClock(const Trial& trial, const DadesCRI& typed)
{
    const DadesCRI stored = DadesCRI::read(trial);
    const bool keepsIntervals = typed.intervalSortida == stored.intervalSortida
        && typed.intervalUltims == stored.intervalUltims && typed.nombreUltims == stored.nombreUltims;
    return keepsIntervals && movesClock(trial, typed) && (isUnderWay(trial) || !areStartsAtIntervals(trial));
}

std::set<int> movedUnderWay(const Trial& trial, RaceTime formerFirst, RaceTime first)
{
    Starters moved = trial.starters();
    moveStarts(trial, moved, formerFirst, first, {});
    return timedOtherwise(trial, moved);
}

QString traslladaSortides(Trial& trial, const DadesCRI& data, StartsMoved which)
{
    const RaceTime formerFirst = DadesCRI::read(trial).firstStart();
    const std::set<int> staying
        = which == StartsMoved::all ? std::set<int>() : movedUnderWay(trial, formerFirst, data.firstStart());
    QString remark;
    const QString ofTeams = trial.change([&](Starters& starters, platform::Transaction& transaction) {
        platform::changeTogether(transaction, startDataFiles());
        desaDadesCRI(trial, data);
        remark = moveStarts(trial, starters, formerFirst, data.firstStart(), staying);
    });
    return oneRemark({remark, ofTeams});
}

}
