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

/// A team whose first leg rides in no race of the event stays with the others.
std::map<int, TimedRace::Entry> entriesOfFirstLegs(const common::Race& event, const TimedRace& timed)
{
    const auto riders = racedata::readRows<Rider>(
        event.database(), tables::riders, racedata::columnsNamed<Rider>({"dorsal", "copa", "categoria", "numCursa"}));
    auto teams = riders;
    racedata::takeFromFirstLeg(teams, racedata::EntryRules::of(event));
    std::map<int, TimedRace::Entry> entries;
    for (size_t i = 0; i < riders.size(); ++i)
        if ((teams[i].categoria != riders[i].categoria || teams[i].numCursa != riders[i].numCursa)
            && timed.raceOf(teams[i]) > 0)
            entries[riders[i].id] = {teams[i].categoria, teams[i].numCursa};
    return entries;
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
        timed.entriesOfTeams = entriesOfFirstLegs(race, timed);
    return timed;
}

bool TimedRace::hasOwnType() const
{
    return isSplit() && rules::racesHaveOwnTypes.holdsFor(kind.category);
}

bool TimedRace::has(const racedata::Rider& rider) const
{
    const auto [categoria, numCursa] = entryOf(rider);
    const bool inGroupOfAnotherRace = repeatedCategories && numCursa >= 1 && numCursa <= int(setup.groups.size())
        && std::ranges::count(groups, numCursa) == 0;
    return categories.contains(categoria) && !inGroupOfAnotherRace;
}

int TimedRace::raceOf(const racedata::Rider& rider) const
{
    const auto [categoria, numCursa] = entryOf(rider);
    const int groupsOfAll = int(setup.groups.size());
    const bool hasOwnGroup = repeatedCategories && numCursa >= 1 && numCursa <= groupsOfAll;
    for (int group = 1; group <= groupsOfAll; ++group)
        if (setup.group(group).has(categoria) && (!hasOwnGroup || numCursa == group))
            return setup.group(group).race;
    return 0;
}

int TimedRace::groupOf(const racedata::Rider& rider) const
{
    const auto [categoria, numCursa] = entryOf(rider);
    for (const int group : groups)
        if (setup.group(group).has(categoria) && (!repeatedCategories || numCursa == group))
            return group;
    return 0;
}

TimedRace::Entry TimedRace::entryOf(const racedata::Rider& rider) const
{
    const auto team = entriesOfTeams.find(rider.id);
    return team == entriesOfTeams.end() ? Entry{rider.categoria, rider.numCursa} : team->second;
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
