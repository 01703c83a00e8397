#include "mtb/race/timed_race.h"

#include "common/stored_names.h"
#include "mtb/kind_rules.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/entries/registration.h"
#include "racedata/event_race.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/timing/start_offsets.h"

#include <algorithm>

namespace mtb {

using racedata::Rider;

namespace {

std::map<int, int> groupsOfFirstLegs(const common::Race& event, const TimedRace& timed)
{
    auto riders = racedata::readRows<Rider>(
        event.database(), tables::riders, racedata::columnsNamed<Rider>({"dorsal", "copa", "categoria", "numCursa"}));
    racedata::takeFromFirstLeg(riders, racedata::EntryRules::of(event));
    std::map<int, int> groups;
    for (const Rider& rider : riders)
        if (const int group = timed.groupOf(rider); group > 0 && rider.dorsal > 0)
            groups[rider.dorsal] = group;
    return groups;
}

}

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
    if (timed.isRelay())
        timed.groupsOfTeams = groupsOfFirstLegs(race, timed);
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
    if (const auto team = groupsOfTeams.find(rider.dorsal); team != groupsOfTeams.end())
        return team->second;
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
