#include "mtb/classification/later_changes.h"

#include <QHash>

#include <algorithm>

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

    const auto inOrderOfArrival = [](Places places, const Riders& rows) {
        std::ranges::sort(places, {}, [&](size_t i) { return std::pair(rows[i].arribada, i); });
        return places;
    };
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

}
