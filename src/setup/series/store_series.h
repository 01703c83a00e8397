#pragma once
#include "common/series/series.h"
#include "setup/series/series_entries.h"

/// Accepting the settings of a series.
namespace setup {

/// Stores the entries in the series of the race, and hands its races what they have from it. What does not count any
/// more waits beside, as the click may have been a mistake. Gives what the operator should look at in the races.
QString gravar(common::Race& race, const SeriesEntries& entries);

/// A series without categories takes those of the masters.
void comprovaCategories(common::Series& series);

}
