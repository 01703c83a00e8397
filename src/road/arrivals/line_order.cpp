#include "road/arrivals/line_order.h"

#include "common/stored_names.h"
#include "racedata/arrivals/places_at_line.h"

#include <algorithm>

namespace road {

using common::RaceTime;

namespace {

struct Arrival {
    int id;
    const ArrivalBook::Arrivals* race;
    RaceTime at; ///< by the clock, and not before those behind whom his race has him
};
using Arrivals = std::vector<Arrival>;

Arrivals arrivalsOf(const ArrivalBook::Arrivals& race)
{
    Arrivals arrivals;
    RaceTime latest;
    for (const auto& rider : race.arrived()) {
        latest = std::max(latest, race.crossingOf(*rider).value_or(latest));
        arrivals.push_back({rider->id, &race, latest});
    }
    return arrivals;
}

/// Whoever is missing in `order` goes behind those who had crossed before him, and where his race has him.
void joinByClock(Arrivals& order, const Arrivals& race)
{
    std::ptrdiff_t next = 0; // behind the one before him in his race
    for (const Arrival& rider : race) {
        auto place = std::ranges::find(order, rider.id, &Arrival::id);
        if (place == order.end()) {
            const auto isBehindHim
                = [&](const Arrival& other) { return other.race == rider.race || other.at > rider.at; };
            place = order.insert(std::find_if(order.begin() + next, order.end(), isBehindHim), rider);
        }
        next = std::max(next, place - order.begin() + 1);
    }
}

}

std::vector<int> orderAtLine(const ArrivalBook& event, bool haveOneClock)
{
    std::vector<Arrivals> races;
    std::ranges::transform(event.lists(), std::back_inserter(races), arrivalsOf);
    const QHash<int, int> places = racedata::placesAtLine(event.race().database());
    Arrivals order;
    for (const Arrivals& race : races)
        std::ranges::copy_if(
            race, std::back_inserter(order), [&](const Arrival& rider) { return places.contains(rider.id); });
    std::ranges::stable_sort(order, {}, [&](const Arrival& rider) { return places[rider.id]; });
    if (haveOneClock)
        for (const Arrivals& race : races)
            joinByClock(order, race);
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
