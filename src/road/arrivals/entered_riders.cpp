#include "road/arrivals/entered_riders.h"

#include "racedata/arrivals/places_at_line.h"
#include "road/arrivals/line_order.h"

#include <algorithm>
#include <map>

namespace road {

EnteredRiders::EnteredRiders(const ArrivalBook& book, const platform::Clock& clock)
    : book_(book)
    , clock_(clock)
{
    if (book.lists().size() == 1)
        return;
    order_ = orderAtLine(book);
    const QHash<int, int> seen = racedata::placesAtLine(book.race().database());
    for (const int id : order_)
        earlier_.push_back({id, false, seen.contains(id)});
}

void EnteredRiders::goOnBehind(const EnteredRiders& earlier)
{
    if (earlier.book_.number() > 0 && earlier.earlier_.empty())
        return; // the event is entered race by race
    earlier_ = earlier.earlier_;
    earlier_.insert(earlier_.end(), earlier.entered_.begin(), earlier.entered_.end());
    order_ = earlier.order_;
    refresh();
}

void EnteredRiders::refresh()
{
    if (book_.lists().size() > 1)
        order_ = orderAtLine(book_, order_);
}

int EnteredRiders::behindPlaceNow(int before, const Rows& seen, const Arrivals& race)
{
    refresh();
    const Rows behind = before > 0 && seen.empty() ? list().behindPlace(before, race) : seen;
    return behind.empty() || !behind.front() ? 0 : behind.front()->id;
}

void EnteredRiders::add(int id, bool tied, int before)
{
    put({id, tied}, before);
    deleted_ = {};
    if (before == 0)
        latestAt_ = clock_.steady();
}

void EnteredRiders::move(int id, int before)
{
    put({id, false}, before);
}

void EnteredRiders::storePlace(platform::Transaction& event, int dorsal, int before) const
{
    QList<int> riders;
    for (const Row& rider : book_.arrivals().crossingWith(dorsal))
        riders.append(rider->id);
    if (riders.contains(before))
        return; // he keeps his place
    const auto behind = std::ranges::find(order_, before);
    const bool isSeen = book_.lists().size() > 1 && (before == 0 || behind != order_.end());
    isSeen ? storePlaceAtLine(event, riders, {behind, order_.end()}) : forgetPlacesAtLine(event, riders);
}

void EnteredRiders::put(const Entered& rider, int before)
{
    if (rider.id == before)
        return; // he keeps his place
    for (auto* riders : {&earlier_, &entered_})
        std::erase_if(*riders, [&](const Entered& each) { return each.id == rider.id; });
    std::erase(order_, rider.id);
    if (const auto behind = std::ranges::find(order_, before); before == 0 || behind != order_.end())
        order_.insert(behind, rider.id);
    refresh(); // his time may tell now who crossed first
    if (before == 0)
        return entered_.push_back(rider);
    for (auto* riders : {&earlier_, &entered_}) // in neither he stands among those who were there before
        if (const auto behind = std::ranges::find(*riders, before, &Entered::id); behind != riders->end())
            riders->insert(behind, rider);
}

ArrivalList EnteredRiders::list() const
{
    return {book_, order_};
}

EnteredRiders::Deleted EnteredRiders::deletedNow(const Row& rider) const
{
    const ArrivalList arrivals = list();
    if (const Row behind = arrivals.behind(rider->id))
        return {rider, behind->id};
    const bool isEntered = std::ranges::count(order_, rider->id) > 0;
    return isEntered || rider == book_.last() ? Deleted{rider} : Deleted();
}

EnteredRiders::Row EnteredRiders::latest(size_t fromEnd) const
{
    return entered_.size() < fromEnd ? nullptr : book_.arrivalOf(entered_[entered_.size() - fromEnd].id);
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
    const Row entered = lastLeft(), latest = entered ? entered : book_.last();
    if (!latest)
        return nullptr;
    const Arrivals& race = book_.raceOf(*latest);
    if (book_.ranksByArrival(race))
        return firstOfLastGroup(race);
    const Row last = lastToCross(crossingsByClockOf(latest));
    return last ? last : lastToCross(race);
}

bool EnteredRiders::mayHaveOtherClock(int dorsal) const
{
    const Arrivals& race = book_.raceOf(dorsal);
    if (lastLeft() || !race.last())
        return false;
    const Arrivals& raceOfLast = book_.raceOf(*book_.last());
    return &raceOfLast != &race && !haveOneClock(race, raceOfLast);
}

std::vector<Crossing> EnteredRiders::crossings() const
{
    std::map<int, Crossing> crossed;
    for (const Arrivals& race : book_.lists())
        for (const Crossing& each : crossingsOf(race))
            crossed.emplace(each.rider->id, each);
    std::vector<Crossing> crossings;
    for (const auto* riders : {&earlier_, &entered_})
        for (const Entered& entered : *riders)
            if (const auto found = crossed.find(entered.id); entered.isSeen && found != crossed.end())
                crossings.push_back(found->second);
    return crossings;
}

std::vector<Crossing> EnteredRiders::crossingsByClockOf(const Row& rider) const
{
    const Arrivals& his = book_.raceOf(*rider);
    if (book_.lists().size() == 1)
        return crossingsOf(his);
    std::map<int, Crossing> crossed;
    for (const Arrivals& race : book_.lists())
        if (&race == &his || (race.last() && haveOneClock(his, race)))
            for (const Crossing& each : crossingsOf(race))
                crossed.emplace(each.rider->id, each);
    std::vector<Crossing> crossings;
    for (const Row& row : list().inOrderWith(rider->id))
        if (const auto found = crossed.find(row->id); found != crossed.end())
            crossings.push_back(found->second);
    return crossings;
}

EnteredRiders::Row EnteredRiders::nextWithTimeOf(const Row& rider) const
{
    const auto crossings = rider->hasArrived() ? crossingsByClockOf(rider) : std::vector<Crossing>();
    const auto own = std::ranges::find(crossings, rider->id, [](const Crossing& each) { return each.rider->id; });
    if (own == crossings.end())
        return nullptr;
    const auto next = std::ranges::find(own + 1, crossings.end(), own->at, &Crossing::at);
    return next == crossings.end() ? nullptr : next->rider;
}

bool EnteredRiders::haveOneClock(int dorsal, int other) const
{
    const Arrivals &his = book_.raceOf(dorsal), &race = book_.raceOf(other);
    return &his == &race || (lastLeft() && haveOneClock(his, race));
}

bool EnteredRiders::haveOneClock(const Arrivals& one, const Arrivals& other) const
{
    if (!lastLeft()) // nobody was entered here yet
        return mayHaveOneClock(one, other);
    if (one.startsApart())
        return false;
    const std::vector<Crossing> all = crossings();
    return isFollowedBy(one, other, all) && isFollowedBy(other, one, all);
}

bool EnteredRiders::isFollowedBy(const Arrivals& race, const Arrivals& other, const std::vector<Crossing>& all) const
{
    int later = 0, earlier = 0;
    for (size_t i = 1; i < all.size(); ++i)
        if (all[i - 1].race == &race && all[i].race == &other)
            ++(all[i].at < all[i - 1].at ? earlier : later);
    return later > earlier;
}

bool EnteredRiders::isCutOffFromHisRace(int dorsal) const
{
    for (auto entered = entered_.rbegin(); entered != entered_.rend(); ++entered) {
        const Row rider = book_.arrivalOf(entered->id);
        if (!rider || rider->dorsal == dorsal) // whoever is entered again leaves his old place
            continue;
        if (&book_.raceOf(*rider) == &book_.raceOf(dorsal))
            return false;
        if (!entered->tied)
            return true;
    }
    return false;
}

}
