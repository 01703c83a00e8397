#include "timetrial/start/list_edits.h"

#include "platform/failure.h"
#include "racedata/timing/arrival_file.h"
#include "racedata/track/round_files.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/new_order.h"
#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/timing/recalculated_times.h"

#include <algorithm>
#include <ranges>

namespace timetrial {

using racedata::StartList;

namespace {

std::vector<RaceTime> capturedFor(int dorsal, const Trial& trial, racedata::TimingPoint at)
{
    std::vector<RaceTime> times;
    for (const racedata::RegistreArribada& captured : racedata::arrivalFile(trial.race(), at).read())
        if (const auto time = RaceTime::parse(captured.tempsEntrada); time && captured.dorsalEntrada == dorsal)
            times.push_back(*time);
    return times;
}

/// What was captured for his bib before he was in the list; it becomes his time once he has a start. Of several times
/// the first one counts, as he may have crossed the mat again. Gives what the operator must know.
QString takeCapturedArrivals(const Trial& trial, Starter& starter)
{
    if (trial.track() || trial.starting(starter.dorsal) || starter.dorsal <= 0)
        return {};
    const bool isTimedByChips
        = std::ranges::any_of(trial.starters(), [](const Starter& each) { return !each.chipReads.empty(); });
    // Nobody arrives so early: it is a departure, though it may be the first read of the race.
    const RaceTime firstMinuteEnds = DadesCRI::read(trial).firstStart() + RaceTime::ofSeconds(60);
    QStringList remarks;
    for (int point = 0; point <= racedata::intermediatePoints; ++point) {
        const racedata::TimingPoint at{trial.serieActual(), point};
        if (starter.time(at))
            continue; // typed in the finish
        const std::vector<RaceTime> times = capturedFor(starter.dorsal, trial, at);
        if (times.empty())
            continue;
        starter.setArrival(at, times.front());
        starter.formerArrivals.erase(at);
        if (isTimedByChips || times.front() < firstMinuteEnds)
            starter.chipReads[at] = {times}; // one of them may be that of his departure
        else // the next one counts should the first turn out to be somebody else's
            for (const RaceTime time : times | std::views::drop(1) | std::views::reverse)
                starter.formerArrivals[at].push_back({time});
        QStringList shown;
        for (const RaceTime time : times)
            shown.append(trial.shown(time));
        if (times.size() > 1)
            remarks.append(text::firstOfCapturedCounts.with(starter.dorsal, shown.join(", ")));
    }
    return oneRemark(remarks);
}

/// Whoever has arrived may start again. Gives the same.
QString takeStart(const Trial& trial, Starter& starter)
{
    const int serie = trial.serieActual();
    starter.setStart(serie, {});
    starter.markStarted(serie, false);
    const auto time = starter.time({serie});
    return time && !trial.track() ? text::timeStaysWithoutStart.with(starter.dorsal, trial.shown(time)) : QString();
}

QString whyNobodyIsInserted(const Trial& trial)
{
    QStringList withdrawn;
    for (const Starter& starter : trial.starters())
        if (starter.order(trial.serieActual()) <= 0)
            withdrawn.append(QString::number(starter.dorsal));
    return withdrawn.isEmpty() ? text::nobodyToInsert : text::onlyWithdrawnToInsert.with(withdrawn.join(", "));
}

/// The pairs of a pursuit follow its start order: whoever moves somebody in it wants others. Gives what the operator
/// must know.
QString drawAnew(const Trial& trial, platform::Transaction& transaction)
{
    if (!trial.track() || !trial.track()->isPursuit())
        return {};
    if (endsTournament(trial))
        return text::heatsStay;
    racedata::removeTournament(transaction, trial.table());
    return {};
}

size_t placeOf(const StartList& list, int id)
{
    const auto found
        = std::find_if(list.begin(), list.end(), [&](const Starter* starter) { return starter->id == id; });
    if (found == list.end())
        throw platform::Failure(text::riderHasLeftStartList);
    return size_t(found - list.begin());
}

QString changeStartsFrom(const Trial& trial, Starters& starters, int id, const StartChange& change)
{
    if (!change.gap && !change.interval)
        return {};
    const int serie = trial.serieActual();
    const Starters former = starters;
    const DadesCRI data = DadesCRI::read(trial);
    racedata::StartIntervals intervals = data.intervals(trial);
    const StartList list = racedata::startListOf(starters, serie);
    size_t from = placeOf(list, id);
    if (intervals.groups.size > 0 && list[from]->start(serie)) // his whole group leaves with him
        while (from > 0 && list[from - 1]->start(serie) == list[from]->start(serie))
            --from;
    RaceTime before = data.firstStart();
    for (size_t place = 0; place < from; ++place)
        before = list[place]->start(serie).value_or(before);
    const RaceTime first = change.gap ? before + *change.gap : list[from]->start(serie).value_or(before);

    auto seen = seenStarts(std::span(list).subspan(from + 1), serie);
    std::erase_if(seen, [left = list[from]->start(serie)](const auto& each) { return each.second == left; });
    if (change.interval) {
        intervals.interval = *change.interval;
        racedata::tempsSortidaCRI(list, serie, from, first, intervals);
    } else {
        racedata::retardaSortides(list, serie, from, first, change.gap.value_or(RaceTime()), intervals.groups);
    }
    for (const auto& [starter, start] : seen)
        starter->setStart(serie, start);
    return followStarts(trial, starters, former, std::span(list).subspan(from));
}

}

std::vector<Row> outsideStartList(const Trial& trial)
{
    Starters starters = trial.starters();
    std::vector<Row> rows;
    for (const Starter* starter : entrantsOf(trial, starters))
        if (starter->order(trial.serieActual()) <= 0)
            rows.push_back(trial.row(size_t(starter - starters.data())));
    if (rows.empty())
        throw platform::Failure(whyNobodyIsInserted(trial));
    std::stable_sort(rows.begin(), rows.end(), [](const Row& a, const Row& b) { return a->dorsal < b->dorsal; });
    return rows;
}

int placeInStartList(const Trial& trial, int id)
{
    const auto list = trial.startList();
    return int(std::find_if(list.begin(), list.end(), [&](const Row& row) { return row->id == id; }) - list.begin())
        + 1;
}

QString moveInStartList(Trial& trial, int id, int target)
{
    const int serie = trial.serieActual();
    QString told;
    const QString remark = trial.change([&](Starters& starters, platform::Transaction& transaction) {
        const StartList entrants = entrantsOf(trial, starters);
        Starter* moved = entrants[placeOf(entrants, id)];
        const bool isAdded = moved->order(serie) <= 0; // to a free place of the heats
        told = oneRemark({isAdded ? QString() : drawAnew(trial, transaction), takeCapturedArrivals(trial, *moved),
            takeStart(trial, *moved)});
        StartList list = racedata::startListOf(starters, serie);
        if (target == 0) {
            moved->setOrder(serie, list.empty() ? 1 : list.back()->order(serie) + 1);
        } else {
            const size_t place = placeOf(list, target);
            std::erase(list, moved);
            list.insert(list.begin() + std::ptrdiff_t(place), moved);
            racedata::numera(list, serie);
        }
    });
    return oneRemark({told, remark});
}

QString changeStartsFrom(Trial& trial, int id, const StartChange& change)
{
    const QString remark
        = trial.change([&](Starters& starters) { return changeStartsFrom(trial, starters, id, change); });
    if (change.interval)
        followInterval(trial, *change.interval);
    return remark;
}

QString outcomeOf(const Trial& trial, int id, const StartChange& change)
{
    const int serie = trial.serieActual();
    Starters changed = trial.starters();
    changeStartsFrom(trial, changed, id, change);
    const StartList list = racedata::startListOf(changed, serie);
    const std::vector<Row> former = trial.startList();
    std::vector<size_t> starting;
    for (size_t place = placeOf(list, id); place < list.size(); ++place)
        if (list[place]->start(serie))
            starting.push_back(place);
    const auto delay = [&](size_t place) {
        const auto now = former[place]->start(serie);
        return now ? std::optional(*list[place]->start(serie) - *now) : std::nullopt;
    };
    // Somebody behind may lose a delay of his own: he is shown in place of the next one.
    const auto other = std::ranges::adjacent_find(starting, std::not_equal_to(), delay);
    if (other != starting.end() && other != starting.begin())
        starting.erase(starting.begin() + 1, other + 1);
    QStringList lines;
    for (const size_t place : starting | std::views::take(2)) {
        const auto now = former[place]->start(serie);
        lines << text::startWillBe.with(list[place]->dorsal, trial.shown(list[place]->start(serie)),
            now ? trial.shown(now) : QString(text::withoutStart));
    }
    QStringList ahead; // in the list, and of his group
    for (size_t place = 0; list[place]->id != id; ++place)
        if (list[place]->start(serie) != former[place]->start(serie))
            ahead << QString::number(list[place]->dorsal);
    if (!ahead.isEmpty())
        lines << text::groupLeavesWithHim.with(ahead.join(", "));
    return lines.join(u'\n');
}

int timesChangedBehind(const Trial& trial, int id, const StartChange& change)
{
    Starters changed = trial.starters();
    changeStartsFrom(trial, changed, id, change);
    const std::set<int> timed = timedOtherwise(trial, changed);
    return int(timed.size()) - int(timed.contains(id));
}

}
