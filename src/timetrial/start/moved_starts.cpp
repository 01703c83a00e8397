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

/// The race clock will read another time than before when the first one leaves.
class MovedClock {
public:
    MovedClock(RaceTime formerFirst, RaceTime first)
        : formerFirst_(formerFirst)
        , first_(first)
    {
    }
    /// One of the two counts from 0, and the other one reads the hour: each time shows by which it was taken.
    bool isOfOtherKind() const { return (first_ - formerFirst_).magnitude() >= longestList; }
    bool isByFormer(RaceTime time) const
    {
        const auto [fromZero, byHour] = std::minmax(first_, formerFirst_);
        const RaceTime readsHour = std::min(fromZero + longestList, byHour - earlyAtGate);
        return (time >= readsHour) == (first_ < formerFirst_);
    }
    /// Ahead of the first start a clock that counts from 0 has read nothing.
    RaceTime moved(RaceTime time) const
    {
        const RaceTime reading = time - formerFirst_ + first_;
        return reading.isNegative() ? time : reading;
    }

private:
    static constexpr RaceTime longestList = RaceTime::ofSeconds(6 * 3600);
    static constexpr RaceTime earlyAtGate = RaceTime::ofSeconds(60);
    RaceTime formerFirst_;
    RaceTime first_;
};

/// But for the starts of those who stay.
QString moveStarts(const Trial& trial, Starters& starters, const MovedClock& clock, const std::set<int>& staying)
{
    const int serie = trial.serieActual();
    const auto moves = [&](const Starter& starter, RaceTime start) {
        if (!clock.isOfOtherKind())
            return !starter.hasStarted(serie);
        // Whoever has come in by the former one stays with it; whoever is still on his way will come in by the new one.
        const auto arrival = starter.arrival({serie});
        return clock.isByFormer(start) && !(arrival && clock.isByFormer(*arrival));
    };
    const auto list = racedata::startListOf(starters, serie);
    std::vector<std::pair<const Starter*, std::ptrdiff_t>> timed;
    for (Starter* starter : list) {
        if (const auto times = timesOf(*starter, serie); times > 0)
            timed.emplace_back(starter, times);
        const auto start = starter->start(serie);
        if (!start || !moves(*starter, *start) || staying.contains(starter->id))
            continue;
        starter->setStart(serie, clock.moved(*start));
        if (!clock.isOfOtherKind())
            continue;
        for (const int point : allPoints)
            if (const auto passed = starter->arrival({serie, point}); passed && clock.isByFormer(*passed))
                starter->setArrival({serie, point}, clock.moved(*passed));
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
    moveStarts(trial, moved, {formerFirst, first}, {});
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
        remark = moveStarts(trial, starters, {formerFirst, data.firstStart()}, staying);
    });
    return oneRemark({remark, ofTeams});
}

}
