#include "timetrial/places.h"

#include "racedata/ranking/bonuses.h"

#include <algorithm>

namespace timetrial {

using racedata::Starter;
using racedata::Starters;

namespace {

bool takesPart(const Starter& starter, const RankedBy& by)
{
    return ridesIn(by.race, starter) && (!by.withoutWithdrawn || starter.retirat != racedata::Status::withdrawn)
        && (!by.categories || by.categories->contains(starter.categoria));
}

std::optional<common::RaceTime> timeOf(const Starter& starter, const RankedBy& by)
{
    const auto time = by.total ? starter.total() : starter.time(by.at);
    return time && by.withBonuses ? std::max(*time + racedata::addedToTime(starter), common::RaceTime()) : time;
}

void placeWithin(const common::CategorySet& categories, const Starters& starters, std::vector<Place>& places)
{
    int counted = 0;
    const Place* before = nullptr;
    for (Place& place : places) {
        if (!categories.contains(starters[place.row].categoria))
            continue;
        ++counted;
        place.inCategory = before && before->time == place.time ? before->inCategory : counted;
        before = &place;
    }
}

}

bool ridesIn(const racedata::EventRace& race, const Starter& starter)
{
    return (!race.numCursa || starter.numCursa == *race.numCursa)
        && (race.categories.isEmpty() || race.categories.contains(starter.categoria));
}

std::vector<Place> rank(
    const Starters& starters, const RankedBy& by, const setup::CategorySelection& sets, racedata::TiedPoints points)
{
    std::vector<Place> places;
    for (size_t row = 0; row < starters.size(); ++row) {
        const Starter& starter = starters[row];
        if (const auto time = timeOf(starter, by); time && takesPart(starter, by))
            places.push_back({row, *time, by.race.number});
    }
    std::stable_sort(places.begin(), places.end(), [&](const Place& a, const Place& b) {
        return a.time != b.time ? a.time < b.time : starters[a.row].dorsal < starters[b.row].dorsal;
    });

    const auto sameTime = [&](size_t a, size_t b) { return places[a].time == places[b].time; };
    racedata::eachGroup(places.size(), sameTime, [&](size_t first, size_t last) {
        for (size_t i = first; i <= last; ++i) {
            places[i].first = places.front().time;
            places[i].place = int(first + 1);
            places[i].tied = last > first;
            places[i].points = racedata::pointsPlace(first, last, points);
        }
    });
    for (const setup::CategoryEntry& set : sets)
        placeWithin(set.categories, starters, places);
    return places;
}

void posaLlocs(Starters& starters, const std::vector<Place>& places)
{
    for (Starter& starter : starters) {
        starter.clasificacio = starter.ClasCat = 0;
        starter.puntometro = 0;
        starter.exequo.clear();
    }
    for (const Place& place : places) {
        Starter& starter = starters[place.row];
        starter.clasificacio = place.place;
        starter.ClasCat = place.inCategory;
        starter.puntometro = place.points;
        if (place.tied)
            starter.exequo = "*";
    }
}

}
