#include "setup/series/series_selections.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/race/new_race.h"

#include <algorithm>

namespace setup {

using platform::joined;
using Which = SelectionFiles::Which;

namespace {

/// Where a selection is while nothing is ranked by it. A series of another kind or category has others.
QString waitingSelection(const QString& folder, const QString& name, const SeriesEntries& entries)
{
    return joined(folder, name.chopped(4) + ' ' + entries.kindWord() + ' ' + entries.category + ".BAK");
}

void setSelectionAside(const QString& folder, const QString& name, const SeriesEntries& entries)
{
    if (platform::exists(joined(folder, name)))
        platform::replaceFile(joined(folder, name), waitingSelection(folder, name, entries));
}

/// Missing, or looked at or taken from the race and never changed: another category has others.
bool isUsual(const SelectionFiles& files, const common::Race& race, const QString& category)
{
    return files.areUsual() || readSelection(files.own) == SelectionFiles::ofRace(race, category).read();
}

/// By time and at schools every list counts.
bool ranks(const SeriesEntries& entries, SeriesEntries::Scope scope, const common::Race& race)
{
    return entries.byTime || entries.isOfSchools(race.installation()) || entries.scopes[scope];
}

bool ranksCategories(const SeriesEntries& entries, const common::Race& race)
{
    return ranks(entries, SeriesEntries::general, race) || ranks(entries, SeriesEntries::categories, race);
}

}

SelectionFiles selectionFor(
    const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race, Which which)
{
    const QString folder = race.folderAround();
    const auto filesOf = [&](const QString& category) {
        return SelectionFiles::ofChallenge(race.installation().folders(), folder, category, which);
    };
    SelectionFiles files = filesOf(entries.category);
    if (entries.category != stored.category && isUsual(filesOf(stored.category), race, stored.category))
        files.own = waitingSelection(folder, platform::nameOf(files.own), entries);
    return files;
}

void takeSelectionBack(const QString& folder, const QString& name, const SeriesEntries& entries)
{
    const QString waiting = waitingSelection(folder, name, entries);
    if (!platform::exists(joined(folder, name)) && platform::exists(waiting))
        platform::replaceFile(waiting, joined(folder, name));
}

void exchangeSelections(const common::Race& race, const SeriesEntries& former, const SeriesEntries& entries)
{
    const QString folder = race.folderAround();
    const auto exchange = [&](Which which, const QString& name, bool isRanked) {
        const bool isOfFormerCategory = selectionFor(entries, former, race, which).own != joined(folder, name);
        if (isOfFormerCategory || !isRanked)
            setSelectionAside(folder, name, former);
        if (isRanked)
            takeSelectionBack(folder, name, entries);
    };
    exchange(Which::groups, files::groupSelection, ranks(entries, SeriesEntries::groups, race));
    exchange(Which::categories, files::categorySelection, ranksCategories(entries, race));
}

CategorySelection rankedCategories(const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race)
{
    const auto own = readSelection(selectionFor(entries, stored, race, Which::categories).own);
    return own ? *own : SelectionFiles::ofRace(race, entries.category).read();
}

void provideCategories(const common::Race& race, const SeriesEntries& entries)
{
    const QString own = joined(race.folderAround(), files::categorySelection);
    // Those of a new first race follow with its data.
    const bool bringsThem = esCursaNova(race) && race.record().numEtapa == 1;
    if (ranksCategories(entries, race) && !platform::exists(own) && !bringsThem)
        writeSelection(own, SelectionFiles::ofRace(race).read());
}

bool lacksGroups(const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race)
{
    if (entries.byTime || !entries.scopes[SeriesEntries::groups] || race.isTrackMeeting()
        || entries.isOfSchools(race.installation()))
        return false;
    const QString own = selectionFor(entries, stored, race, Which::groups).own;
    const auto groups = readSelection(
        platform::exists(own) ? own : waitingSelection(race.folderAround(), files::groupSelection, entries));
    return !groups
        || std::ranges::all_of(*groups, [](const CategoryEntry& group) { return group.categories.isEmpty(); });
}

}
