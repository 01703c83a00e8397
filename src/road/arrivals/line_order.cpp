#include "road/arrivals/line_order.h"

#include "common/stored_names.h"
#include "racedata/arrivals/places_at_line.h"
#include "road/arrivals/neighbour_times.h"

#include <algorithm>

namespace road {

using common::RaceTime;

namespace {

struct Arrival {
    int id;
    const ArrivalBook::Arrivals* race;
    RaceTime at; ///< by the clock, and not before those behind whom his race has him
    int place; ///< his own, from 1 on; else 0
    int earlier; ///< the one where he was shown until now, from 1 on; else 0
};
using Arrivals = std::vector<Arrival>;

/// Two races that nobody's time joins may both be joined to a third one.
bool mayAllHaveOneClock(std::span<const ArrivalBook::Arrivals> races)
{
    std::vector<const ArrivalBook::Arrivals*> begun;
    for (const auto& race : races)
        if (race.last())
            begun.push_back(&race);
    auto joined = begun.begin() + (begun.empty() ? 0 : 1);
    for (auto race = begun.begin(); race != joined; ++race)
        joined = std::partition(joined, begun.end(), [&](auto other) { return mayHaveOneClock(**race, *other); });
    return joined == begun.end();
}

Arrivals arrivalsOf(const ArrivalBook::Arrivals& race, const QHash<int, int>& places,
    const QHash<int, int>& earlierPlaces, bool goesByClock)
{
    Arrivals arrivals;
    RaceTime latest;
    for (const auto& rider : race.arrived()) {
        const int place = places.value(rider->id), earlier = earlierPlaces.value(rider->id);
        if (goesByClock)
            latest = std::max(latest, race.crossingOf(*rider).value_or(latest));
        if (goesByClock || place > 0 || earlier > 0)
            arrivals.push_back({rider->id, &race, latest, place, earlier});
    }
    return arrivals;
}

/// Whoever is missing in `order` goes behind those who had crossed before him, and where his race has him. Within a
/// second he stays in front of those who were shown behind him.
void join(Arrivals& order, const Arrivals& race)
{
    std::ptrdiff_t next = 0; // behind the one before him in his race
    for (const Arrival& rider : race) {
        auto place = std::ranges::find(order, rider.id, &Arrival::id);
        if (place == order.end()) {
            const auto isBehindHim = [&](const Arrival& other) {
                const bool wasBehindHim = rider.earlier > 0 && other.earlier > rider.earlier;
                return other.race == rider.race || other.at > rider.at || (other.at == rider.at && wasBehindHim);
            };
            place = order.insert(std::find_if(order.begin() + next, order.end(), isBehindHim), rider);
        }
        next = std::max(next, place - order.begin() + 1);
    }
}

}

bool mayHaveOneClock(const ArrivalBook::Arrivals& one, const ArrivalBook::Arrivals& other)
{
    return !one.startsApart() && !other.startsApart()
        && one.crossingOf(*one.first()) <= other.crossingOf(*lastToCross(other))
        && other.crossingOf(*other.first()) <= one.crossingOf(*lastToCross(one));
}

std::vector<int> orderAtLine(const ArrivalBook& event, const std::vector<int>& earlier)
{
    const QHash<int, int> places = racedata::placesAtLine(event.race().database());
    QHash<int, int> earlierPlaces;
    for (size_t i = 0; i < earlier.size(); ++i)
        earlierPlaces[earlier[i]] = int(i) + 1;
    const bool goesByClock = mayAllHaveOneClock(event.lists());
    std::vector<Arrivals> races;
    Arrivals order;
    for (const auto& race : event.lists()) {
        races.push_back(arrivalsOf(race, places, earlierPlaces, goesByClock));
        std::ranges::copy_if(
            races.back(), std::back_inserter(order), [](const auto& rider) { return rider.place > 0; });
    }
    std::ranges::stable_sort(order, {}, &Arrival::place);
    for (const Arrivals& race : races)
        join(order, race);
    std::vector<int> ids;
    std::ranges::transform(order, std::back_inserter(ids), &Arrival::id);
    return ids;
}

void storePlaceAtLine(platform::Transaction& event, const QList<int>& riders, std::span<const int> behind)
{
    event.run("CREATE TABLE IF NOT EXISTS " + tables::placesAtLine + " (id INTEGER PRIMARY KEY, lloc INTEGER)");
    forgetPlacesAtLine(event, riders);
    const platform::Database& stored = event;
    const auto placeOf
        = [&](int id) { return stored.number("SELECT lloc FROM " + tables::placesAtLine + " WHERE id=?", {id}); };
    const auto next = std::ranges::find_if(behind, placeOf);
    const int place
        = next == behind.end() ? stored.number("SELECT MAX(lloc) FROM " + tables::placesAtLine) + 1 : placeOf(*next);
    event.run("UPDATE " + tables::placesAtLine + " SET lloc=lloc+1 WHERE lloc>=?", {place});
    for (const int id : riders)
        event.run("INSERT INTO " + tables::placesAtLine + " VALUES (?,?)", {id, place});
}

void forgetPlacesAtLine(platform::Transaction& event, const QList<int>& riders)
{
    if (event.database().hasTable(tables::placesAtLine))
        event.run("DELETE FROM " + tables::placesAtLine + racedata::Condition::riders(riders).where());
}

}
