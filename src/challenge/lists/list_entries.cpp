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

bool hasLapGroups(const RegistreCursa& race, common::RaceKind kind)
{
    int groups = 0;
    for (int group = 1; group <= racedata::racesOf(race, kind); ++group)
        groups += !CategorySet::parse(race.grup(group).categories).isEmpty();
    return groups > 1;
}

void keepGroupsOf(const RegistreCursa& earlier, common::RaceKind kind, const Standings& standings, DividedRace& divided)
{
    RegistreCursa& record = divided.record;
    const int count = racedata::racesOf(record, divided.kind);
    std::vector<common::Grup> groups(record.grups.begin(), record.grups.begin() + count);
    const auto categoriesOf = [](const common::Grup& group) { return CategorySet::parse(group.categories); };
    const auto groupWith = [&](const QStringList& codes) {
        return std::ranges::find_if(groups, [&](const common::Grup& group) {
            const CategorySet categories = categoriesOf(group);
            return std::ranges::any_of(codes, [&](const QString& code) { return categories.contains(code); });
        });
    };
    const auto hasScored = [&](const QString& code) {
        return std::ranges::any_of(standings.riders, [&](const RiderStanding& rider) {
            return rider.categoria == code && pointsIn(rider, Strand::lapGroup) > 0;
        });
    };
    const auto hasRidersOfOthers = [&](const common::Grup& group, int former) {
        const QStringList codes = categoriesOf(group).codes();
        for (int number = 1; number <= racedata::racesOf(earlier, kind); ++number) {
            const CategorySet then = categoriesOf(earlier.grup(number));
            if (number != former
                && std::ranges::any_of(codes, [&](const QString& code) { return then.contains(code); }))
                return true;
        }
        return false;
    };
    auto next = groups.begin();
    for (int number = 1; number <= racedata::racesOf(earlier, kind); ++number) {
        const QStringList codes = categoriesOf(earlier.grup(number)).codes();
        QStringList missing = codes;
        missing.removeIf([&](const QString& code) { return !hasScored(code) || groupWith({code}) != groups.end(); });
        const auto group = groupWith(codes);
        if (group != groups.end())
            next = group + 1;
        if (missing.isEmpty())
            continue;
        if (group != groups.end() && !hasRidersOfOthers(*group, number)) {
            group->categories = categoriesOf(*group).with(CategorySet(missing)).text();
        } else if (groups.size() < record.grups.size()) {
            common::Grup kept = earlier.grup(number);
            kept.categories = CategorySet(missing).text();
            next = groups.insert(next, kept) + 1;
        }
    }
    const int added = int(groups.size()) - count;
    std::ranges::copy(groups, record.grups.begin());
    record.numGrups += added;
    record.particioProves += added;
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
