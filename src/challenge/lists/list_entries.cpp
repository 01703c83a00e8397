#include "challenge/lists/list_entries.h"

#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "racedata/event_race.h"

namespace challenge {

using common::CategorySet;
using common::RegistreCursa;
using Kind = ListEntry::Kind;

namespace {

/// In an event of two courses the groups behind these ride the short one.
constexpr int groupsOfLongCourse = 2;

bool namesTheGeneral(const setup::CategoryEntry& entry)
{
    return entry.categories.isEmpty() && (entry.title == generalTitle || entry.title == u"General");
}

/// Each race of a schools meeting, under the list of its codes.
setup::CategorySelection schoolRaces(const RegistreCursa& race)
{
    setup::CategorySelection races;
    for (const common::Grup& group : race.grups)
        races.push_back({u'(' + group.categories.trimmed(), CategorySet::parse(group.categories)});
    return races;
}

void addGroups(std::vector<ListEntry>& entries, const setup::CategorySelection& groups, const RegistreCursa& race)
{
    for (const setup::CategoryEntry& group : groups) {
        const bool isShort = mainCourse(race) != Course::any && entries.size() >= groupsOfLongCourse;
        const Selection selection{
            countedCategories(group.categories, race), Strand::general, isShort ? Course::shorter : mainCourse(race)};
        if (namesTheGeneral(group) || !selection.categories.isEmpty())
            entries.push_back({namesTheGeneral(group) ? Kind::general : Kind::group, group.title, selection});
    }
}

void addCategories(std::vector<ListEntry>& entries, const setup::CategorySelection& categories,
    const RegistreCursa& race, Strand strand, Course course)
{
    for (const setup::CategoryEntry& category : categories)
        if (const CategorySet codes = countedCategories(category.categories, race); !codes.isEmpty())
            entries.push_back({Kind::category, category.title, {codes, strand, course}});
}

/// While the last race is still being ridden, also those who have only not finished that one.
RiderList ridersNow(const Standings& standings, Selection selection)
{
    selection.provisional = standings.lackTheLastFinish();
    return seleccionaClassificats(standings, selection);
}

CategorySet categoriesOf(const RiderList& riders)
{
    QStringList codes;
    for (const auto& rider : riders)
        codes.append(rider->categoria);
    return CategorySet(codes);
}

CategorySet thoseIn(const CategorySet& wanted, const CategorySet& categories)
{
    QStringList codes = categories.codes();
    codes.removeIf([&](const QString& code) { return !wanted.contains(code); });
    return CategorySet(codes);
}

}

QString ListEntry::titleIn(platform::Language language) const
{
    return race > 0 ? title + " - " + racedata::nameOfRace(race, isOfGroup, language) : title;
}

QString ListEntry::caption() const
{
    if (kind != Kind::category || selection.course == Course::any)
        return titleIn(platform::language());
    return title + (isOfShortCourse() ? " - (Curta)" : " - (Llarga)");
}

SeriesSelections SeriesSelections::read(const QString& seriesFolder)
{
    const auto stored = [&](const QString& name) {
        return setup::readSelection(platform::joined(seriesFolder, name)).value_or(setup::CategorySelection());
    };
    return {stored(files::groupSelection), stored(files::categorySelection)};
}

std::vector<ListEntry> listEntries(
    const common::RegistreChallenge& settings, const RegistreCursa& divided, const SeriesSelections& stored)
{
    const bool allTogether = settings.scoresInGeneral();
    std::vector<ListEntry> entries;
    const bool withGroups = allTogether || settings.scoresByGroups();
    // Groups may have been chosen for a series by points that stayed in one general.
    const bool isWhole = settings.isByPoints() && !settings.scoresByGroups();
    if (withGroups ? isWhole || stored.groups.empty() : strandOfGeneral(settings) == Strand::lapGroup)
        entries.push_back(generalEntry(settings, divided));
    if (withGroups && !isWhole)
        addGroups(entries, stored.groups, divided);
    if (allTogether || settings.scoresByCategories()) {
        const auto categories = settings.categoriaChallenge == u"ESCUELAS1" ? schoolRaces(divided) : stored.categories;
        const Strand strand = allTogether ? Strand::general : Strand::category;
        addCategories(entries, categories, divided, strand, mainCourse(divided));
        if (mainCourse(divided) != Course::any)
            addCategories(entries, categories, divided, strand, Course::shorter);
    }
    return entries;
}

Strand strandOf(const CategorySet& categories, const common::RegistreChallenge& settings, const RegistreCursa& divided,
    const SeriesSelections& stored)
{
    for (const ListEntry& list : listEntries(settings, divided, stored))
        if (list.kind == Kind::category && std::ranges::all_of(categories.codes(), [&](const QString& code) {
                return list.selection.categories.contains(code);
            }))
            return list.selection.strand;
    return strandOfGeneral(settings);
}

LapGroups lapGroupsOf(const RegistreCursa& race, common::RaceKind kind)
{
    LapGroups groups;
    for (int group = 1; group <= racedata::racesOf(race, kind); ++group)
        groups.push_back(CategorySet::parse(race.grup(group).categories));
    return groups;
}

bool hasLapGroups(const RegistreCursa& race, common::RaceKind kind)
{
    return std::ranges::count(lapGroupsOf(race, kind), false, &CategorySet::isEmpty) > 1;
}

void keepAbsentCategories(std::vector<LapGroups> earlier, const Standings& standings, DividedRace& divided)
{
    const CategorySet listed = categoriesOf(ridersNow(standings, {}));
    for (LapGroups& race : earlier)
        for (CategorySet& group : race)
            group = thoseIn(listed, group);
    const LapGroups today = lapGroupsOf(divided.record, divided.kind);
    const LapGroups all = withAbsentCategories(today, earlier);
    const int added = int(all.size() - today.size());
    for (size_t group = 0; group < all.size(); ++group)
        divided.record.grups[group] = {.categories = all[group].text()};
    divided.record.numGrups += added;
    divided.record.particioProves += added;
}

ListEntry generalEntry(const common::RegistreChallenge& settings, const RegistreCursa& divided)
{
    ListEntry general;
    general.selection.strand = strandOfGeneral(settings);
    general.selection.course = mainCourse(divided);
    return general;
}

ListEntry generalOfRace(
    const common::RegistreChallenge& settings, const RegistreCursa& divided, common::RaceKind kind, int race)
{
    ListEntry general = generalEntry(settings, divided);
    general.race = race;
    general.isOfGroup = racedata::racesAreGroups(divided, kind);
    if (general.selection.course == Course::any)
        general.selection.categories = CategorySet::parse(divided.grup(race).categories);
    else
        general.selection.course = Course(race);
    return general;
}

std::vector<ListEntry> generalsOfLapGroups(
    const Standings& standings, const RegistreCursa& divided, common::RaceKind kind)
{
    if (strandOfGeneral(standings.settings) != Strand::lapGroup)
        return {};
    std::vector<ListEntry> generals;
    CategorySet inGroups;
    for (int group = 1; group <= racedata::racesOf(divided, kind); ++group) {
        ListEntry general = generalOfRace(standings.settings, divided, kind, group);
        general.selection.categories = CategorySet::parse(divided.grup(group).categories);
        if (!general.selection.categories.isEmpty())
            generals.push_back(general);
        inGroups = inGroups.with(general.selection.categories);
    }
    if (generals.empty())
        return {};
    ListEntry others = generalEntry(standings.settings, divided);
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

std::vector<ListEntry> generalsOf(const Standings& standings, const RegistreCursa& divided, common::RaceKind kind)
{
    std::vector<ListEntry> generals = generalsOfLapGroups(standings, divided, kind);
    if (generals.empty())
        for (const Course course : coursesOf(divided))
            generals.push_back(course == Course::any ? generalEntry(standings.settings, divided)
                                                     : generalOfRace(standings.settings, divided, kind, int(course)));
    return generals;
}

std::vector<Selection> generalSelections(
    const Standings& standings, const RegistreCursa& divided, common::RaceKind kind)
{
    std::vector<Selection> selections;
    for (const ListEntry& general : generalsOf(standings, divided, kind))
        selections.push_back(general.selection);
    return selections;
}

}
