#include "challenge/lists/generals.h"

#include "challenge/lists/kept_groups.h"
#include "racedata/event_race.h"

#include <ranges>

namespace challenge {

using common::CategorySet;

namespace {

/// While the last race is still being ridden, also those who have only not finished that one.
RiderList ridersNow(const Standings& standings, Selection selection)
{
    selection.provisional = standings.lackTheLastFinish();
    return seleccionaClassificats(standings, selection);
}

template <class Race> // with `record` and `kind`
LapGroups lapGroupsOf(const Race& race)
{
    LapGroups groups;
    for (int group = 1; group <= racedata::racesOf(race.record, race.kind); ++group)
        groups.push_back(CategorySet::parse(race.record.grup(group).categories));
    return groups;
}

bool hasCourses(const RaceOfSeries& race)
{
    return race.record.repeatsCategories();
}

/// Several with categories.
bool hasLapGroups(const RaceOfSeries& race)
{
    return !hasCourses(race) && std::ranges::count(lapGroupsOf(race), false, &CategorySet::isEmpty) > 1;
}

/// The categories of a group in which somebody is listed.
CategorySet listedIn(const CategorySet& group, const CategorySet& listed)
{
    QStringList codes = group.codes();
    codes.removeIf([&](const QString& code) { return !listed.contains(code); });
    return CategorySet(codes);
}

/// Adds the categories that only earlier races had, as far as somebody is listed in them. The latest of these races
/// comes first.
void keepAbsentCategories(std::vector<LapGroups> earlier, const Standings& standings, DividedRace& divided)
{
    QStringList codes;
    for (const auto& rider : ridersNow(standings, {}))
        codes.append(rider->categoria);
    const CategorySet listed(codes);
    for (LapGroups& race : earlier)
        for (CategorySet& group : race)
            group = listedIn(group, listed);
    const LapGroups today = lapGroupsOf(divided);
    const LapGroups all = withAbsentCategories(today, earlier);
    const int added = int(all.size() - today.size());
    for (size_t group = 0; group < all.size(); ++group)
        divided.record.grups[group] = {.categories = all[group].text()};
    divided.record.numGrups += added;
    divided.record.particioProves += added;
}

}

DividedRace dividedRace(const std::vector<RaceOfSeries>& races, const Standings& standings)
{
    const bool isByLapGroups = strandOfGeneral(standings.settings) == Strand::lapGroup;
    const auto hasGroups = [&](const RaceOfSeries& race) { return isByLapGroups && hasLapGroups(race); };
    const auto latestFirst = races | std::views::reverse;
    auto found = std::ranges::find_if(
        latestFirst, [&](const RaceOfSeries& race) { return hasCourses(race) || hasGroups(race); });
    if (found == latestFirst.end())
        found = latestFirst.begin();
    if (hasCourses(*found))
        found = std::ranges::max_element(latestFirst, {},
            [](const RaceOfSeries& race) { return hasCourses(race) ? coursesOf(race.record).size() : 0; });

    DividedRace divided{size_t(&*found - races.data()), found->record, found->kind};
    if (hasGroups(*found)) {
        std::vector<LapGroups> earlier;
        for (const RaceOfSeries& race : std::ranges::subrange(found + 1, latestFirst.end()))
            if (hasGroups(race))
                earlier.push_back(lapGroupsOf(race));
        keepAbsentCategories(earlier, standings, divided);
    }
    return divided;
}

ListEntry generalOfRace(const common::RegistreChallenge& settings, const DividedRace& divided, int race)
{
    ListEntry general = generalEntry(settings, divided.record);
    general.race = race;
    general.isOfGroup = racedata::racesAreGroups(divided.record, divided.kind);
    if (general.selection.course == Course::any)
        general.selection.categories = CategorySet::parse(divided.record.grup(race).categories);
    else
        general.selection.course = Course(race);
    return general;
}

std::vector<ListEntry> generalsOfLapGroups(const Standings& standings, const DividedRace& divided)
{
    if (strandOfGeneral(standings.settings) != Strand::lapGroup)
        return {};
    std::vector<ListEntry> generals;
    CategorySet inGroups;
    for (int group = 1; group <= racedata::racesOf(divided.record, divided.kind); ++group) {
        ListEntry general = generalOfRace(standings.settings, divided, group);
        general.selection.categories = CategorySet::parse(divided.record.grup(group).categories);
        if (!general.selection.categories.isEmpty())
            generals.push_back(general);
        inGroups = inGroups.with(general.selection.categories);
    }
    if (generals.empty())
        return {};
    ListEntry others = generalEntry(standings.settings, divided.record);
    for (const RiderStanding& rider : standings.riders)
        if (!inGroups.with(others.selection.categories).contains(rider.categoria))
            others.selection.categories = others.selection.categories.with(CategorySet({rider.categoria}));
    if (!others.selection.categories.isEmpty())
        generals.push_back(others);
    const auto isEmpty = [&](const ListEntry& general) { return ridersNow(standings, general.selection).empty(); };
    if (!std::ranges::all_of(generals, isEmpty))
        std::erase_if(generals, isEmpty);
    return generals;
}

std::vector<ListEntry> generalsOf(const Standings& standings, const DividedRace& divided)
{
    std::vector<ListEntry> generals = generalsOfLapGroups(standings, divided);
    if (generals.empty())
        for (const Course course : coursesOf(divided.record))
            generals.push_back(course == Course::any ? generalEntry(standings.settings, divided.record)
                                                     : generalOfRace(standings.settings, divided, int(course)));
    return generals;
}

}
