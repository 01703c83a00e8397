#include "racedata/timing/finish_and_laps.h"

#include "common/stored_names.h"
#include "racedata/backups.h"
#include "racedata/event_race.h"
#include "racedata/ranking/ranking.h"

#include <QHash>

#include <algorithm>

namespace racedata {

using Riders = std::vector<Rider>;
using Places = std::vector<size_t>; ///< in the list of all riders

namespace {

const QString lapsTable = "masterVoltes"; ///< what the laps said when the finish got its results back
const QString finishTable = "masterAbansVoltes"; ///< only while a console is open

Riders storedRiders(const platform::Database& race, const QString& table)
{
    return race.hasTable(table) ? readRows<Rider>(race, table) : Riders();
}

bool hasArrived(const Rider& rider)
{
    return hasCrossedTheLine(rider.retirat);
}

bool isOut(const Rider& rider)
{
    return rider.retirat == Status::withdrawn;
}

/// In what the finish entry corrects and no classification changes, but for the time limit. How many laps somebody
/// lacks who has not arrived follows from his category.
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

/// The same riders with their results of another time. Whoever was unknown then had none.
Riders withResultsOf(const Riders& other, Riders riders)
{
    QHash<int, const Rider*> known;
    for (const Rider& rider : other)
        known[rider.id] = &rider;
    Rider none;
    none.retirat = Status::notArrived;
    for (Rider& rider : riders) {
        const Rider* then = known.value(rider.id);
        giveResult(rider, then ? *then : none);
        rider.categoria = then ? then->categoria : rider.categoria;
        rider.numCursa = then ? then->numCursa : rider.numCursa;
    }
    return riders;
}

Places ridersOf(const EventRace& race, const Riders& riders)
{
    Places racing;
    for (size_t i = 0; i < riders.size(); ++i)
        if (race.has(riders[i]))
            racing.push_back(i);
    return racing;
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

/// The order of `first`; whoever has no place in it comes behind the one whom `second` has ahead of him.
template <class HasPlace>
Places jointOrder(Places arrived, HasPlace hasPlace, const Riders& first, const Riders& second)
{
    const auto others = std::ranges::stable_partition(arrived, hasPlace);
    Places order = inOrderOfArrival({arrived.begin(), others.begin()}, first);
    for (const size_t i : inOrderOfArrival({others.begin(), others.end()}, second)) {
        const auto ahead = std::find_if(order.rbegin(), order.rend(),
            [&](size_t other) { return hasArrived(second[other]) && second[other].arribada <= second[i].arribada; });
        order.insert(ahead.base(), i);
    }
    return order;
}

void numberArrivals(Riders& riders, const Places& order, TiedPoints points)
{
    Riders arrived;
    for (const size_t i : order)
        arrived.push_back(riders[i]);
    const auto areTogether = [&](size_t before, size_t after) {
        const Rider& a = arrived[before];
        const Rider& b = arrived[after];
        return (a.exequoArr == u'*' && b.exequoArr == u'*') || (a.dorsal > 0 && a.dorsal == b.dorsal);
    };
    posarPuntometro(arrived, areTogether, points);
    for (size_t place = 0; place < order.size(); ++place)
        riders[order[place]] = std::move(arrived[place]);
}

/// What the finish says of all riders, and what the laps said `then` and say `now`.
struct Sources {
    Riders finish;
    Riders then;
    Riders now;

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
    const Places racing = ridersOf(race, now);
    Places placed, arrived;
    for (const size_t i : racing) {
        if (sources.hasPlaceOfFinish(i, race))
            placed.push_back(i);
        if (hasArrived(riders[i]))
            arrived.push_back(i);
    }
    const bool isOrderOfLapsNew = !movedBetween(then, now, placed).empty();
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
        isOrderOfLapsNew ? jointOrder(arrived, hasPlaceOfLaps, now, finish)
                         : jointOrder(arrived, hasPlaceOfFinish, finish, now),
        points);
}

Corrections join(platform::Transaction& transaction, const common::Race& event, const Riders& finish, const Riders& now,
    const Riders& lapsToNote)
{
    const Sources sources{withResultsOf(finish, now), withResultsOf(storedRiders(transaction, lapsTable), now), now};
    Corrections corrections;
    Riders joined = withCorrections(sources, corrections);
    for (const EventRace& race : racesToClassify(event))
        joinOrders(sources, race, tiedPoints(event.record()), joined, corrections);
    for (size_t i = 0; i < now.size(); ++i)
        joined[i].tempsTotals = now[i].tempsTotals; // the finish knows no legs
    copiaSeguretatTaula(transaction, tables::riders, lapsTable);
    changeRows(transaction, lapsTable, now, lapsToNote, lapResultColumns());
    changeRows(transaction, tables::riders, now, joined, lapResultColumns());
    return corrections;
}

}

const Columns<Rider>& lapResultColumns()
{
    static const auto columns = columnsNamed<Rider>({"retirat", "etapaRet", "arribada", "temps", "centesimes",
        "tempsTotal", "centesimesTotals", "tempsArribada", "tempsTotals", "voltes", "voltesP", "voltesG",
        "clasificacio", "ClasCat", "exequo", "puntometro", "diferencia", "Unitats"});
    return columns;
}

void keepResultsOfFinish(common::Race& race)
{
    if (areResultsOfOpenConsole(race.database()))
        return;
    platform::Transaction transaction(race.database());
    copiaSeguretatTaula(transaction, tables::riders, finishTable);
    transaction.commit();
}

std::vector<Rider> resultsOfFinish(const platform::Database& race)
{
    return storedRiders(race, finishTable);
}

bool areResultsOfOpenConsole(const platform::Database& race)
{
    return race.hasTable(finishTable);
}

Corrections joinLapsWithFinish(
    platform::Transaction& transaction, const common::Race& event, const std::vector<Rider>& finish)
{
    const Riders now = readRows<Rider>(transaction, tables::riders);
    return join(transaction, event, finish, now, now);
}

void leaveResultsToFinish(platform::Transaction& transaction)
{
    transaction.run("DROP TABLE IF EXISTS " + finishTable);
}

bool returnResultsToFinish(platform::Transaction& transaction, const common::Race& event)
{
    if (!areResultsOfOpenConsole(transaction))
        return false;
    const Riders now = readRows<Rider>(transaction, tables::riders);
    const Riders finish = withResultsOf(resultsOfFinish(transaction), now);
    Riders laps = withResultsOf(storedRiders(transaction, lapsTable), now);
    bool isWorkedOut = false;
    // A console classifies whole races. Who withdraws or comes back there is stored alone.
    for (const EventRace& race : racesToClassify(event)) {
        const Places racing = ridersOf(race, now);
        const bool isClassified = std::ranges::any_of(racing, [&](size_t i) {
            return isOut(now[i]) == isOut(finish[i])
                && (!haveSameResult(now[i], finish[i]) || now[i].arribada != finish[i].arribada);
        });
        for (const size_t i : racing)
            if (isClassified || !haveSameResult(now[i], finish[i])) {
                giveResult(laps[i], now[i]);
                isWorkedOut = true;
            }
    }
    if (isWorkedOut)
        join(transaction, event, finish, now, laps);
    return isWorkedOut;
}

void noteResultsOfFinish(platform::Transaction& transaction)
{
    if (areResultsOfOpenConsole(transaction))
        copiaSeguretatTaula(transaction, tables::riders, finishTable);
}

}
