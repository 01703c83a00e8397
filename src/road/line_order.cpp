#include "road/line_order.h"

#include <algorithm>

namespace road {

using common::RaceTime;

namespace {

const QString places = "ordreALinia";

/// Those who have been deleted since are among them: a copy of the list may bring them back.
std::vector<int> placedRiders(const platform::Database& event)
{
    if (!event.hasTable(places))
        return {};
    return event.read(
        "SELECT id FROM " + places + " ORDER BY lloc,id", {}, [](const platform::Row& row) { return row.number(0); });
}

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
    Arrivals order;
    for (const int id : placedRiders(event.race().database()))
        for (const Arrivals& race : races)
            if (const auto arrival = std::ranges::find(race, id, &Arrival::id); arrival != race.end())
                order.push_back(*arrival);
    if (haveOneClock)
        for (const Arrivals& race : races)
            joinByClock(order, race);
    std::vector<int> ids;
    std::ranges::transform(order, std::back_inserter(ids), &Arrival::id);
    return ids;
}

void storePlaceAtLine(platform::Transaction& event, const QList<int>& riders, std::span<const int> behind)
{
    event.run("CREATE TABLE IF NOT EXISTS " + places + " (id INTEGER PRIMARY KEY, lloc INTEGER)");
    forgetPlacesAtLine(event, riders);
    const platform::Database& stored = event;
    const auto placeOf = [&](int id) { return stored.number("SELECT lloc FROM " + places + " WHERE id=?", {id}); };
    const auto next = std::ranges::find_if(behind, placeOf);
    const int place = next == behind.end() ? stored.number("SELECT MAX(lloc) FROM " + places) + 1 : placeOf(*next);
    event.run("UPDATE " + places + " SET lloc=lloc+1 WHERE lloc>=?", {place});
    for (const int id : riders)
        event.run("INSERT INTO " + places + " VALUES (?,?)", {id, place});
}

void forgetPlacesAtLine(platform::Transaction& event, const QList<int>& riders)
{
    if (event.database().hasTable(places))
        event.run("DELETE FROM " + places + racedata::Condition::riders(riders).where());
}

}
