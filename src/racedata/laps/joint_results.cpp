#include "racedata/laps/joint_results.h"

#include "common/stored_names.h"
#include "racedata/laps/lap_files.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/ranking/ranking.h"
#include "racedata/result_columns.h"
#include "racedata/timing/start_offsets.h"

#include <QHash>

#include <algorithm>

namespace racedata {

using common::RaceTime;
using Riders = std::vector<Rider>;
using Places = std::vector<size_t>; ///< in the list of all riders

namespace {

bool hasArrived(const Rider& rider)
{
    return hasCrossedTheLine(rider.retirat);
}

bool isOut(const Rider& rider)
{
    return rider.retirat == Status::withdrawn;
}

Rider withoutResult()
{
    Rider rider;
    rider.retirat = Status::notArrived;
    return rider;
}

Places inOrderOfArrival(Places places, const Riders& riders)
{
    std::ranges::sort(places, {}, [&](size_t i) { return std::pair(riders[i].arribada, i); });
    return places;
}

/// Who stands elsewhere in the one order of arrival than in the other. Whoever has arrived in one alone does not count.
Places movedBetween(const Riders& one, const Riders& other, Places places)
{
    std::erase_if(places, [&](size_t i) { return !hasArrived(one[i]) || !hasArrived(other[i]); });
    const Places before = inOrderOfArrival(places, one);
    const Places after = inOrderOfArrival(places, other);
    Places moved;
    for (size_t place = 0; place < places.size(); ++place)
        if (before[place] != after[place])
            moved.push_back(before[place]);
    return moved;
}

/// The order of `first`; whoever has no place in it comes behind the one whom `second` has ahead of him, or whose
/// result is no worse where `second` does not know him.
template <class HasPlace>
Places jointOrder(const Riders& riders, Places arrived, HasPlace hasPlace, const Riders& first, const Riders& second)
{
    const auto result = [&](size_t i) { return std::tie(riders[i].voltes, riders[i].temps); };
    const auto others = std::ranges::stable_partition(arrived, hasPlace);
    Places order = inOrderOfArrival({arrived.begin(), others.begin()}, first);
    for (const size_t i : inOrderOfArrival({others.begin(), others.end()}, second)) {
        const auto ahead = std::find_if(order.rbegin(), order.rend(), [&](size_t other) {
            return hasArrived(second[other]) ? second[other].arribada <= second[i].arribada
                                             : result(other) <= result(i);
        });
        order.insert(ahead.base(), i);
    }
    return order;
}

/// Who crossed together stands so in the finish, with one number there.
void numberArrivals(Riders& riders, const Places& order, const Riders& finish, TiedPoints points)
{
    Riders arrived;
    for (const size_t i : order)
        arrived.push_back(riders[i]);
    const auto areTogether = [&](size_t before, size_t after) {
        const Rider& a = arrived[before];
        const Rider& b = arrived[after];
        const bool haveOneNumber = finish[order[before]].arribada == finish[order[after]].arribada;
        return (haveOneNumber && a.exequoArr == u'*' && b.exequoArr == u'*') || (a.dorsal > 0 && a.dorsal == b.dorsal);
    };
    posarPuntometro(arrived, areTogether, points);
    for (size_t place = 0; place < order.size(); ++place)
        riders[order[place]] = std::move(arrived[place]);
}

RaceTime timeOf(const Rider& rider)
{
    return RaceTime::storedOrZero(rider.temps);
}

/// Of those up to the finish; the laps may lack some.
RaceTime halfALap(const Rider& finish, const Rider& laps)
{
    const int ridden = laps.voltesG + laps.voltes - finish.voltes;
    return RaceTime(timeOf(finish).thousandths() / std::max(2 * ridden, 1));
}

/// Who lacks laps there, and passed last more than half a lap before his finish, has come by again since.
bool reachFinish(const Rider& laps, const Rider& finish)
{
    return hasArrived(laps)
        && (laps.voltes <= finish.voltes || timeOf(finish) - timeOf(laps) <= halfALap(finish, laps));
}

/// Reads add laps. Whoever has arrived with as many as before was given another time, or other laps to ride, by hand.
bool canHaveNewRead(const Rider& then, const Rider& now)
{
    return !haveSameResult(then, now) && !(hasArrived(then) && hasArrived(now) && then.voltesG == now.voltesG);
}

/// A finish that was timed by hand may lie so far ahead of its read.
constexpr RaceTime handTiming = RaceTime::ofSeconds(10);

/// Those of the race that his group rides in.
LapFiles lapFilesOf(const Rider& rider, const common::Race& event)
{
    const LapSetup setup
        = readLapSetup(ownLapSetup(event)).value_or(LapSetup::ofKidsEvent(event.record(), event.kind()));
    for (int group = 1; group <= int(setup.groups.size()); ++group)
        if (EventRace::of(event, group).has(rider))
            return {event.folder(), setup.races, setup.group(group).race};
    return {event.folder(), setup.races, 1};
}

/// What the finish says of all riders, and what the laps said `then` and say `now`.
struct Sources {
    Riders finish;
    Riders then;
    Riders now;

    /// Another start offset gives a rider another time, but no other place among those who crossed with him.
    void countFromStartsOfNow()
    {
        // No offset changes `tempsArribada`. Riders who are still on their way have none.
        const auto crossing = [](const Rider& rider) {
            return rider.tempsArribada.isEmpty() ? (timeOf(rider) + offsetOf(rider)).text() : rider.tempsArribada;
        };
        for (size_t i = 0; i < now.size(); ++i)
            if (haveSameResult(finish[i], then[i]) && then[i].temps != now[i].temps
                && crossing(then[i]) == crossing(now[i]))
                for (Rider* rider : {&finish[i], &then[i]}) {
                    rider->temps = now[i].temps;
                    rider->tempsTotal = now[i].tempsTotal;
                }
    }

    /// A finish that was entered by hand stays until the laps reach it, whatever passes are added or deleted. Whoever
    /// is read again within half a lap has rolled over the line on his way home; later than that, he was still riding.
    void passOverLapsShortOfFinish(const common::Race& event)
    {
        std::map<int, std::map<int, RaceTime>> passes; // by race and bib: many files, which nearly nobody needs
        const auto lastPassOf = [&](const Rider& rider) {
            if (hasArrived(rider))
                return timeOf(rider);
            const LapFiles files = lapFilesOf(rider, event);
            if (!passes.contains(files.race()))
                passes[files.race()] = files.lastPasses();
            return passes[files.race()][rider.dorsal] - offsetOf(rider);
        };
        const auto stands = [&](size_t i) {
            const RaceTime entered = timeOf(finish[i]);
            if (entered > RaceTime() && canHaveNewRead(then[i], now[i]))
                if (const RaceTime since = lastPassOf(now[i]) - entered; since > handTiming)
                    return since <= halfALap(finish[i], now[i]);
            return !reachFinish(now[i], finish[i]);
        };
        for (size_t i = 0; i < finish.size(); ++i)
            if (hasArrived(finish[i]) && !haveSameResult(finish[i], then[i]) && !isOut(now[i]) && stands(i)) {
                giveResult(then[i], withoutResult());
                giveResult(now[i], withoutResult());
            }
    }

    /// Whoever has withdrawn or come back in the console is new. Of who had withdrawn when it was left nobody knows
    /// what the laps said.
    bool saysNothingNewOf(size_t i) const
    {
        if (isOut(finish[i]) != isOut(now[i]))
            return false;
        return isOut(now[i]) || haveSameResult(then[i], now[i])
            || (isOut(then[i]) && (hasArrived(finish[i]) || !hasArrived(now[i])));
    }
    /// Arrivals are numbered in each race: who has changed to another one has his place in it from the laps.
    bool hasPlaceOfFinish(size_t i, const EventRace& race) const
    {
        return hasArrived(finish[i]) && saysNothingNewOf(i) && (race.has(then[i]) || !hasArrived(now[i]));
    }
};

/// Gives the result of the finish to whom it was corrected for and the laps say nothing new of.
Riders withCorrections(const Sources& sources, Corrections& corrections)
{
    const auto& [finish, then, now] = sources;
    Riders riders = now;
    for (size_t i = 0; i < riders.size(); ++i) {
        if (haveSameResult(finish[i], then[i]))
            continue;
        const bool isKept = sources.saysNothingNewOf(i);
        if (isKept)
            giveResult(riders[i], finish[i]);
        if (!haveSameResult(finish[i], now[i]))
            (isKept ? corrections.kept : corrections.overruled).insert(now[i].dorsal);
    }
    return riders;
}

/// Numbers the arrivals of one race as the finish has them, and whoever is new among them as the laps have him; the
/// other way round once these have another order.
void joinOrders(
    const Sources& sources, const EventRace& race, TiedPoints points, Riders& riders, Corrections& corrections)
{
    const auto& [finish, then, now] = sources;
    const Places racing = ridingIn(race, now);
    Places placed, arrived;
    for (const size_t i : racing) {
        if (sources.hasPlaceOfFinish(i, race))
            placed.push_back(i);
        if (hasArrived(riders[i]))
            arrived.push_back(i);
    }
    const bool isOrderOfLapsNew
        = !movedBetween(then, now, placed).empty() && !movedBetween(finish, now, placed).empty();
    const auto hadArrived = std::ranges::count_if(racing, [&](size_t i) { return hasArrived(finish[i]); });
    if (!isOrderOfLapsNew && arrived == placed && hadArrived == std::ssize(placed)) {
        for (const size_t i : racing)
            if (sources.saysNothingNewOf(i))
                giveResult(riders[i], finish[i]);
        return;
    }

    Places corrected = movedBetween(then, finish, placed);
    std::ranges::copy_if(
        placed, std::back_inserter(corrected), [&](size_t i) { return !finish[i].exequoArr.isEmpty(); });
    if (isOrderOfLapsNew)
        for (const size_t i : corrected)
            corrections.overruled.insert(now[i].dorsal);
    if (corrected.empty() && std::ranges::all_of(racing, [&](size_t i) { return haveSameResult(riders[i], now[i]); }))
        return;

    const auto hasPlaceOfLaps = [&](size_t i) { return hasArrived(now[i]); };
    const auto hasPlaceOfFinish = [&](size_t i) { return sources.hasPlaceOfFinish(i, race); };
    numberArrivals(riders,
        isOrderOfLapsNew ? jointOrder(riders, arrived, hasPlaceOfLaps, now, finish)
                         : jointOrder(riders, arrived, hasPlaceOfFinish, finish, now),
        finish, points);
}

}

const Columns<Rider>& lapResultColumns()
{
    static const auto columns = columnsNamed<Rider>(resultColumns(ResultOf::laps));
    return columns;
}

bool haveSameResult(const Rider& a, const Rider& b)
{
    const auto result = [](const Rider& rider) {
        return std::tuple(hasArrived(rider) ? Status::arrived : rider.retirat, rider.temps, rider.centesimesTotals,
            hasArrived(rider) ? rider.voltes : 0, rider.voltesG);
    };
    return result(a) == result(b);
}

void giveResult(Rider& rider, const Rider& from)
{
    for (const auto* column : lapResultColumns())
        std::visit([&](auto member) { rider.*member = from.*member; }, column->member);
}

Riders withResultsOf(const Riders& other, Riders riders)
{
    QHash<int, const Rider*> known;
    for (const Rider& rider : other)
        known[rider.id] = &rider;
    const Rider none = withoutResult();
    for (Rider& rider : riders) {
        const Rider* then = known.value(rider.id);
        giveResult(rider, then ? *then : none);
        rider.categoria = then ? then->categoria : rider.categoria;
        rider.numCursa = then ? then->numCursa : rider.numCursa;
        rider.difTemps = then ? then->difTemps : rider.difTemps;
    }
    return riders;
}

Places ridingIn(const EventRace& race, const Riders& riders)
{
    Places racing;
    for (size_t i = 0; i < riders.size(); ++i)
        if (race.has(riders[i]))
            racing.push_back(i);
    return racing;
}

JointResults joinResults(const common::Race& event, const Riders& finish, const Riders& then, const Riders& now)
{
    Sources sources{withResultsOf(finish, now), withResultsOf(then, now), now};
    sources.countFromStartsOfNow();
    sources.passOverLapsShortOfFinish(event);
    JointResults result;
    result.riders = withCorrections(sources, result.corrections);
    for (const EventRace& race : racesToClassify(event))
        joinOrders(sources, race, tiedPoints(event.record()), result.riders, result.corrections);
    for (size_t i = 0; i < now.size(); ++i)
        result.riders[i].tempsTotals = now[i].tempsTotals; // the finish knows no legs
    return result;
}

}
