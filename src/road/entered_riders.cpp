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

EnteredRiders::Row EnteredRiders::lastToArrive(int dorsal) const
{
    for (auto entered = entered_.rbegin(); entered != entered_.rend(); ++entered)
        if (const Row rider = book_.arrivalOf(entered->id))
            return lastToCross(book_.raceOf(rider->dorsal));
    // Before anybody is entered here his own race tells: the others may have started hours earlier.
    const Row rival = lastToCross(book_.raceOf(dorsal));
    return rival ? rival : book_.last();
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
