#pragma once
#include "common/race/race.h"
#include "setup/categories/category_selection.h"
#include "setup/series/series_entries.h"

/// The selections of categories that a series ranks. One that its settings have no use for waits in its folder, as the
/// click may have been a mistake.
namespace setup {

/// Where a selection lies as these entries have it. Until they are stored that of another category waits, unless the
/// series keeps its own one there.
SelectionFiles selectionFor(
    const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race, SelectionFiles::Which which);
/// The selection of this name that waits for a series of this kind and category, unless it has got another one.
void takeSelectionBack(const QString& folder, const QString& name, const SeriesEntries& entries);
/// Once `entries` are stored in place of `former`: what these ranked waits, and what waited for them is back.
void exchangeSelections(const common::Race& race, const SeriesEntries& former, const SeriesEntries& entries);

/// The lists of categories that the series ranks. Until they are chosen it takes those of its race.
CategorySelection rankedCategories(const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race);
/// Stores those of its race if none are chosen: nobody would be ranked.
void provideCategories(const common::Race& race, const SeriesEntries& entries);

/// Points go to groups of categories, and none is chosen: nobody would get any.
bool lacksGroups(const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race);

}
