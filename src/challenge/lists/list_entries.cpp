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

QString ListEntry::captionIn(platform::Language language) const
{
    if (kind != Kind::category || selection.course == Course::any)
        return titleIn(language);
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

ListEntry generalEntry(const common::RegistreChallenge& settings, const RegistreCursa& divided)
{
    ListEntry general;
    general.selection.strand = strandOfGeneral(settings);
    general.selection.course = mainCourse(divided);
    return general;
}

}
