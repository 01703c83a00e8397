#include "road/entered_riders.h"

#include "road/neighbour_times.h"

namespace road {

EnteredRiders::EnteredRiders(const ArrivalBook& book, const platform::Clock& clock)
    : book_(book)
    , clock_(clock)
{
}

void EnteredRiders::add(int id, bool tied)
{
    entered_.push_back({id, tied});
    latestAt_ = clock_.steady();
}

EnteredRiders::Row EnteredRiders::latest() const
{
    return entered_.empty() ? nullptr : book_.arrivalOf(entered_.back().id);
}

bool EnteredRiders::areInABunch() const
{
    return latestAt_ && clock_.steady() - *latestAt_ < std::chrono::seconds(20);
}

EnteredRiders::Row EnteredRiders::lastLeft() const
{
    for (auto entered = entered_.rbegin(); entered != entered_.rend(); ++entered)
        if (const Row rider = book_.arrivalOf(entered->id))
            return rider;
    return nullptr;
}

EnteredRiders::Row EnteredRiders::lastToArrive() const
{
    const Row entered = lastLeft(), last = entered ? entered : book_.last();
    return last ? lastToCross(book_.raceOf(last->dorsal)) : nullptr;
}

bool EnteredRiders::mayHaveOtherClock(int dorsal) const
{
    const ArrivalBook::Arrivals& race = book_.raceOf(dorsal);
    const Row rival = lastToCross(race);
    if (!rival || lastLeft())
        return false;
    const ArrivalBook::Arrivals& raceOfLast = book_.raceOf(lastToArrive()->dorsal);
    return &raceOfLast != &race
        && (race.startsApart() || race.crossingOf(*raceOfLast.first()) > race.crossingOf(*rival));
}

bool EnteredRiders::isCutOffFromHisRace(int dorsal) const
{
    for (auto entered = entered_.rbegin(); entered != entered_.rend(); ++entered) {
        const Row rider = book_.arrivalOf(entered->id);
        if (!rider || rider->dorsal == dorsal) // whoever is entered again leaves his old place
            continue;
        if (&book_.raceOf(rider->dorsal) == &book_.raceOf(dorsal))
            return false;
        if (!entered->tied)
            return true;
    }
    return false;
}

}
