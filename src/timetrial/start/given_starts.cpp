#include "timetrial/start/given_starts.h"

#include "platform/text/listed.h"
#include "timetrial/kind_rules.h"
#include "timetrial/start/start_data.h"
#include "timetrial/start/starts_by_clock.h"
#include "timetrial/texts.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/under_way.h"

#include <algorithm>

namespace timetrial {

namespace {

bool areStartsGivenBy(const Trial& trial, RaceTime first, const racedata::StartIntervals& intervals, bool withNewcomers)
{
    const int serie = trial.serieActual();
    Starters anew = trial.starters();
    std::vector<Starter*> list = racedata::startListOf(anew, serie);
    std::erase_if(list, [&](const Starter* starter) { return !withNewcomers && !starter->start(serie); });
    racedata::tempsSortidaCRI(list, serie, 0, first, intervals);
    return std::ranges::equal(trial.starters(), anew, [serie](const Starter& now, const Starter& then) {
        return !now.start(serie) || now.start(serie) == then.start(serie);
    });
}

/// Whoever is still to ride, also he who starts again: his time counts from a start that he has no longer. Who was
/// timed without one, or had his time typed, stays so.
bool lacksStart(const Starter& starter, int serie)
{
    const auto time = starter.time({serie});
    const auto arrival = starter.arrival({serie});
    const bool isToRide = !time || (arrival && arrival != time);
    return isToRide && !starter.start(serie) && starter.retirat != racedata::Status::withdrawn;
}

/// New start times would be the same for all who have one.
bool areStartsAsStored(const Trial& trial)
{
    const DadesCRI data = DadesCRI::read(trial);
    return areStartsGivenBy(trial, data.firstStart(), data.intervals(trial), true)
        || areStartsGivenBy(trial, data.firstStart(), data.intervals(trial), false);
}

}

QString whatStartsLack(const Trial& trial)
{
    const Starters& all = trial.starters();
    const std::vector<Row> list = trial.startList();
    const auto hasStart = [&trial](const Row& starter) { return starter->start(trial.serieActual()).has_value(); };
    if (all.empty())
        return {};
    if (!list.empty())
        return trial.track() || std::ranges::any_of(list, hasStart) ? QString() : text::startTimesAreMissing;
    if (std::ranges::none_of(all, &Starter::hasResult))
        return text::startListIsEmpty;
    return std::ranges::all_of(all, &Starter::hasResult) ? QString() : text::startListIsFilledByHand;
}

QString remarkOnInterval(const Trial& trial)
{
    const DadesCRI data = DadesCRI::read(trial);
    if (trial.track() || rules::startsWhenFree.holdsFor(trial.race().kind())
        || (trial.isDownhill() && data.intervalSortida))
        return {};
    const int serie = trial.serieActual();
    const std::vector<Row> list = trial.startList();
    const size_t second = size_t(startGroups(trial).firstSize(list.size()));
    const bool leaveAtOnce = second < list.size() && list[0]->start(serie) == list[second]->start(serie);
    return leaveAtOnce ? text::intervalIsMissing : QString();
}

bool areStartsAtIntervals(const Trial& trial)
{
    if (areStartsAsStored(trial))
        return true;
    const int serie = trial.serieActual();
    const DadesCRI data = DadesCRI::read(trial);
    racedata::StartIntervals intervals = data.intervals(trial);
    std::vector<RaceTime> starts;
    for (const Row& row : trial.startList())
        if (const auto start = row->start(serie))
            starts.push_back(*start);
    const size_t second = size_t(intervals.groups.firstSize(starts.size()));
    if (second >= starts.size())
        return true;
    // Counted from 0 or from the hour; all may have been put off together.
    if (starts[0] != RaceTime() && starts[0] != data.firstStart())
        return false;
    intervals.interval = starts[second] - starts[0];
    return areStartsGivenBy(trial, starts[0], intervals, false);
}

bool areStartsBehindAtIntervals(const Trial& trial, int id)
{
    const int serie = trial.serieActual();
    const std::vector<Row> list = trial.startList();
    racedata::StartIntervals intervals = DadesCRI::read(trial).intervals(trial);
    auto from = std::ranges::find(list, id, [](const Row& each) { return each->id; });
    if (intervals.groups.size > 0) // they begin with his whole group
        while (from != list.begin() && (*std::prev(from))->start(serie) == (*from)->start(serie))
            --from;
    Starters starting;
    for (auto row = from; row != list.end(); ++row)
        if ((*row)->start(serie))
            starting.push_back(**row);

    const size_t second = size_t(intervals.groups.firstSize(starting.size()));
    const size_t third = second + size_t(std::max(intervals.groups.size, 1));
    if (second >= starting.size())
        return true;
    const RaceTime first = *starting[0].start(serie);
    const auto areGivenBy = [&](RaceTime interval) {
        Starters anew = starting;
        std::vector<Starter*> ofList;
        std::ranges::transform(anew, std::back_inserter(ofList), [](Starter& starter) { return &starter; });
        intervals.interval = interval;
        racedata::tempsSortidaCRI(ofList, serie, 0, first, intervals);
        return std::ranges::equal(starting, anew, [serie](const Starter& now, const Starter& then) {
            return now.hasStarted(serie) || now.start(serie) == then.start(serie);
        });
    };
    // Of two starts alone nobody can tell whether the second one was put off.
    return areGivenBy(intervals.interval)
        || (third < starting.size() && areGivenBy(*starting[second].start(serie) - first));
}

void followInterval(const Trial& trial, RaceTime interval)
{
    DadesCRI data = DadesCRI::read(trial);
    if (std::exchange(data.intervalSortida, interval) != interval
        && areStartsGivenBy(trial, earliestStart(trial), data.intervals(trial), false))
        desaDadesCRI(trial, data);
}

QStringList dorsalsWithoutStart(const Trial& trial)
{
    const int serie = trial.serieActual();
    const std::vector<Row> list = trial.startList();
    QStringList dorsals;
    if (trial.track() || std::ranges::none_of(list, [&](const Row& row) { return row->start(serie).has_value(); }))
        return dorsals;
    for (const Row& row : list)
        if (lacksStart(*row, serie))
            dorsals.append(QString::number(row->dorsal));
    return dorsals;
}

bool lacksStarts(const Trial& trial)
{
    const int serie = trial.serieActual();
    const auto isLeftOut = [serie](const Starter& starter) {
        return starter.order(serie) <= 0 && !starter.time({serie}) && starter.retirat != racedata::Status::withdrawn;
    };
    return std::ranges::any_of(trial.starters(), isLeftOut) || !dorsalsWithoutStart(trial).isEmpty();
}

QString whoLacksStart(const Trial& trial)
{
    const QStringList dorsals = dorsalsWithoutStart(trial);
    if (dorsals.isEmpty())
        return {};
    const bool mayRecalculate = !isUnderWay(trial) && areStartsAsStored(trial);
    return (mayRecalculate ? text::startsAreToBeRecalculated : text::startsAreToBeTyped).with(dorsals.join(", "));
}

std::vector<std::pair<Starter*, RaceTime>> seenStarts(std::span<Starter* const> list, int serie)
{
    std::vector<std::pair<Starter*, RaceTime>> seen;
    for (Starter* starter : list)
        if (const auto start = starter->start(serie); start && starter->hasStarted(serie))
            seen.emplace_back(starter, *start);
    return seen;
}

QString followStarts(
    const Trial& trial, const Starters& starters, const Starters& former, std::span<Starter* const> given)
{
    const int serie = trial.serieActual();
    const std::set<int> losing = losingTimes(trial, former, starters);
    const auto formerStart
        = [&](const Starter* starter) { return former[size_t(starter - starters.data())].start(serie); };
    std::set<RaceTime> startsOfLosing;
    for (const Starter* starter : given)
        if (const auto start = formerStart(starter); start && losing.contains(starter->id))
            startsOfLosing.insert(*start);
    QStringList keeping;
    for (Starter* starter : given) {
        const auto start = formerStart(starter);
        if (losing.contains(starter->id) || (start && startsOfLosing.contains(*start))) {
            starter->setStart(serie, start);
            keeping.append(QString::number(starter->dorsal));
        }
    }
    const QString kept = keeping.isEmpty() ? QString() : text::startsWouldTakeTimes.with(platform::listed(keeping));
    return oneRemark({kept, recalculaTemps(trial, given)});
}

QString posaTempsSortida(const Trial& trial, Starters& starters, SeenStarts which)
{
    const int serie = trial.serieActual();
    const auto list = racedata::startListOf(starters, serie);
    const auto seen = seenStarts(list, serie);
    const Starters former = starters;
    const DadesCRI data = DadesCRI::read(trial);
    racedata::tempsSortidaCRI(list, serie, 0, data.firstStart(), data.intervals(trial));
    for (const auto& [starter, start] : seen)
        if (which == SeenStarts::stay)
            starter->setStart(serie, start);
        else
            starter->markStarted(serie, false);

    return followStarts(trial, starters, former, list);
}

QString recalculaTempsSortida(Trial& trial, SeenStarts which)
{
    return trial.change([&](Starters& starters) { return posaTempsSortida(trial, starters, which); });
}

}
