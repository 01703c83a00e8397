#include "mtb/classification/later_changes.h"

#include <QHash>

#include <algorithm>
#include <numeric>

namespace mtb {

using racedata::Rider;
using racedata::Status;
using Riders = std::vector<Rider>;

namespace {

/// In what the finish entry corrects and no classification changes, but for the time limit.
bool haveSameResult(const Rider& a, const Rider& b)
{
    const auto result = [](const Rider& rider) {
        const Status status = hasCrossedTheLine(rider.retirat) ? Status::arrived : rider.retirat;
        return std::tuple(status, rider.temps, rider.centesimesTotals, rider.voltes, rider.voltesG);
    };
    return result(a) == result(b);
}

/// The same riders as they were then. Whoever is new had not arrived.
Riders earlierRowsOf(const Riders& riders, const Riders& then)
{
    QHash<int, const Rider*> known;
    for (const Rider& rider : then)
        known[rider.id] = &rider;
    Rider unknown;
    unknown.retirat = Status::notArrived;
    Riders earlier;
    for (const Rider& rider : riders)
        earlier.push_back(*known.value(rider.id, &unknown));
    return earlier;
}

using Places = std::vector<size_t>;

Places inOrderOfArrival(Places places, const Riders& rows)
{
    std::ranges::sort(places, {}, [&](size_t i) { return std::pair(rows[i].arribada, i); });
    return places;
}

bool hasArrived(const Rider& rider)
{
    return hasCrossedTheLine(rider.retirat);
}

bool haveSameOrder(const Places& places, const Riders& a, const Riders& b)
{
    Places arrived;
    std::ranges::copy_if(
        places, std::back_inserter(arrived), [&](size_t i) { return hasArrived(a[i]) && hasArrived(b[i]); });
    return inOrderOfArrival(arrived, a) == inOrderOfArrival(arrived, b);
}

/// In the order of `first`; whoever has not arrived there comes behind the one whom `second` has ahead of him.
Places inJointOrder(const Places& places, const Riders& first, const Riders& second)
{
    Places order, others;
    for (const size_t i : places)
        (hasArrived(first[i]) ? order : others).push_back(i);
    order = inOrderOfArrival(std::move(order), first);
    for (const size_t i : inOrderOfArrival(std::move(others), second)) {
        const auto ahead = std::find_if(order.rbegin(), order.rend(),
            [&](size_t other) { return hasArrived(second[other]) && second[other].arribada <= second[i].arribada; });
        order.insert(ahead.base(), i);
    }
    return order;
}

/// False where the laps say otherwise now, or somebody has withdrawn or come back in the console. Of who had withdrawn
/// when it was left nobody knows what they said.
bool isStillCorrect(const Rider& finish, const Rider& then, const Rider& now)
{
    const auto isOut = [](const Rider& rider) { return rider.retirat == Status::withdrawn; };
    return finish.id == now.id && isOut(finish) == isOut(now)
        && (isOut(now) || haveSameResult(then, now) || (isOut(then) && (hasArrived(finish) || !hasArrived(now))));
}

void numberArrivals(Riders& riders, const Places& order, racedata::TiedPoints points)
{
    Riders arrived;
    for (const size_t i : order)
        arrived.push_back(riders[i]);
    const auto areTogether = [&](size_t before, size_t after) {
        return arrived[before].exequoArr == u'*' && arrived[after].exequoArr == u'*';
    };
    racedata::posarPuntometro(arrived, areTogether, points);
    for (size_t place = 0; place < order.size(); ++place)
        riders[order[place]] = std::move(arrived[place]);
}

}

std::optional<Riders> withLaterChanges(
    const Riders& stored, const Riders& then, const Riders& now, const std::vector<racedata::EventRace>& races)
{
    const Riders before = earlierRowsOf(stored, then);
    Riders riders = stored;
    for (size_t i = 0; i < riders.size(); ++i) {
        if (haveSameResult(before[i], now[i]) || haveSameResult(stored[i], now[i]))
            continue;
        if (!haveSameResult(stored[i], before[i]))
            return {};
        riders[i] = now[i];
        riders[i].arribada = stored[i].arribada;
    }

    // It numbers the arrivals of a race anew, so the numbers of the laps are taken for all of them or for nobody.
    for (const racedata::EventRace& race : races) {
        Places arrived, hadArrived;
        bool isOrderNew = false;
        for (size_t i = 0; i < riders.size(); ++i) {
            if (!hasCrossedTheLine(riders[i].retirat) || !race.has(riders[i]))
                continue;
            arrived.push_back(i);
            if (hasCrossedTheLine(stored[i].retirat) && race.has(before[i]))
                hadArrived.push_back(i);
            isOrderNew = isOrderNew || before[i].arribada != now[i].arribada || !race.has(before[i]);
        }
        if (!isOrderNew)
            continue;
        const auto isCorrected
            = [&](size_t i) { return !hasCrossedTheLine(before[i].retirat) || !stored[i].exequoArr.isEmpty(); };
        if (std::ranges::any_of(hadArrived, isCorrected)
            || inOrderOfArrival(hadArrived, stored) != inOrderOfArrival(hadArrived, before))
            return {};
        for (const size_t i : arrived)
            riders[i].arribada = now[i].arribada;
    }
    return riders;
}

Riders withResultsOfFinish(const Riders& finish, const Riders& then, const Riders& now,
    const std::vector<racedata::EventRace>& races, racedata::TiedPoints points)
{
    Riders corrected = earlierRowsOf(now, finish);
    const Riders before = earlierRowsOf(now, then);
    const auto isKept = [&](size_t i) { return isStillCorrect(corrected[i], before[i], now[i]); };
    Places everybody(now.size());
    std::iota(everybody.begin(), everybody.end(), 0);
    const auto ridersOf = [&](const racedata::EventRace& race) {
        Places riders;
        std::ranges::copy_if(everybody, std::back_inserter(riders), [&](size_t i) { return race.has(now[i]); });
        return riders;
    };
    const auto hasSameOrder
        = [&](const racedata::EventRace& race) { return haveSameOrder(ridersOf(race), before, now); };
    if (std::ranges::all_of(everybody, isKept) && std::ranges::all_of(races, hasSameOrder))
        return corrected;

    Riders riders = now;
    for (const racedata::EventRace& race : races) {
        Places kept, others;
        for (const size_t i : ridersOf(race))
            (race.has(corrected[i]) && isKept(i) ? kept : others).push_back(i);
        const auto isOfLaps = [&](size_t i) {
            return haveSameResult(corrected[i], before[i]) && corrected[i].exequoArr == before[i].exequoArr;
        };
        if (std::ranges::all_of(kept, isOfLaps) && haveSameOrder(kept, corrected, before))
            continue;

        for (const size_t i : kept)
            riders[i] = corrected[i];
        const bool isOrderOfLapsNew = !haveSameOrder(kept, before, now);
        if (!isOrderOfLapsNew && std::ranges::none_of(others, [&](size_t i) { return hasArrived(now[i]); }))
            continue;
        for (const size_t i : others)
            corrected[i].retirat = Status::notArrived;
        Places arrived = ridersOf(race);
        std::erase_if(arrived, [&](size_t i) { return !hasArrived(riders[i]); });
        numberArrivals(riders,
            isOrderOfLapsNew ? inJointOrder(arrived, now, corrected) : inJointOrder(arrived, corrected, now), points);
    }
    return riders;
}

}
