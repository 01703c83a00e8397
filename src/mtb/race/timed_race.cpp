#include "mtb/race/timed_race.h"

#include "mtb/kind_rules.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/event_race.h"
#include "racedata/ranking/bonuses.h"

#include <algorithm>

namespace mtb {

TimedRace TimedRace::of(const common::Race& race, const racedata::LapSetup& setup, int number)
{
    TimedRace timed{setup, {race.folder(), setup.races, number}, race.kind(), race.record().repeatsCategories()};
    if (timed.isSplit())
        timed.kind = racedata::kindOfRace(race, timed.number());
    else
        timed.categories = racedata::categoriesProva(race);
    for (int group = 1; group <= int(setup.groups.size()); ++group) {
        if (timed.isSplit() && setup.group(group).race != timed.number())
            continue;
        timed.groups.push_back(group);
        timed.categories = timed.categories.with(setup.group(group).categorySet());
        timed.laps = std::max(timed.laps, qRound(setup.group(group).voltes));
    }
    timed.hasPoints = race.record().passosIntermedis > 0;
    timed.countsBonuses = racedata::countsBonuses(race);
    return timed;
}

bool TimedRace::hasOwnType() const
{
    return isSplit() && rules::racesHaveOwnTypes.holdsFor(kind.category);
}

bool TimedRace::has(const racedata::Rider& rider) const
{
    const bool inGroupOfAnotherRace = repeatedCategories && rider.numCursa >= 1
        && rider.numCursa <= int(setup.groups.size()) && std::ranges::count(groups, rider.numCursa) == 0;
    return categories.contains(rider.categoria) && !inGroupOfAnotherRace;
}

int TimedRace::raceOf(const racedata::Rider& rider) const
{
    const int groupsOfAll = int(setup.groups.size());
    const bool hasOwnGroup = repeatedCategories && rider.numCursa >= 1 && rider.numCursa <= groupsOfAll;
    for (int group = 1; group <= groupsOfAll; ++group)
        if (setup.group(group).has(rider.categoria) && (!hasOwnGroup || rider.numCursa == group))
            return setup.group(group).race;
    return 0;
}

int TimedRace::groupOf(const racedata::Rider& rider) const
{
    for (const int group : groups)
        if (setup.group(group).has(rider.categoria) && (!repeatedCategories || rider.numCursa == group))
            return group;
    return 0;
}

bool TimedRace::areGroupsApart() const
{
    const auto ridesOtherLaps
        = [&](int group) { return setup.group(group).voltes != setup.group(groups.front()).voltes; };
    return repeatedCategories || std::ranges::any_of(groups, ridesOtherLaps);
}

bool TimedRace::timesChanges() const
{
    return rules::lapsAreLegs.holdsFor(kind) && laps > 3;
}

bool TimedRace::isRelay() const
{
    return rules::isRelay.holdsFor(kind);
}

int TimedRace::legsFrom(const racedata::Rider& rider, int lap) const
{
    if (!isRelay())
        return 0;
    const int legs = ridersPerBib(kind);
    const int leg = std::min(lap, legs);
    const int own = rider.copa.isEmpty() ? 2 * legs : rider.copa[0].unicode() - u'a' + 1;
    return own <= leg ? leg - own : legs + own - leg; // rather who has ridden than who still has to
}

RidersOfLap::RidersOfLap(const std::vector<racedata::Rider>& riders, const TimedRace& timed, int lap)
    : isRelay_(timed.isRelay())
{
    if (!isRelay_)
        return;
    for (const racedata::Rider& rider : riders) {
        const Member member{timed.legsFrom(rider, lap), rider.id};
        const auto nearest = byBib_.find(rider.dorsal);
        if (nearest == byBib_.end() || member < *nearest)
            byBib_[rider.dorsal] = member;
    }
}

}
