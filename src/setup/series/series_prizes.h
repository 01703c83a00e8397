#pragma once
#include "racedata/ranking/special.h"
#include "setup/scales/prize_list.h"
#include "setup/series/series_entries.h"

/// The prize tables of a series' own general, which lie in its folder.
namespace setup {

/// What the tables of the two classifications of marked riders are called: like these, which are numbered as long as
/// they have no name. The list in the folder keeps the numbered names of the edition that made it.
QStringList tablesOfMarked(const SeriesEntries& entries, const QString& folder);

/// The tables to offer; nothing is stored. As long as no amount is entered it is the usual one of the riders' category,
/// and a table for each special classification. `marked` are those of the marked riders, which are always there;
/// no group of categories that is called so pays the same once more.
PrizeList seriesPrizeList(const QString& folder, common::RaceCategory category, const QStringList& marked);

/// What the table of this name pays; nothing when no amount has been entered.
std::optional<Scale> prizeScale(const QString& folder, const QString& name);
/// Whichever edition has entered it.
std::optional<Scale> prizeScale(const QString& folder, racedata::Special kind);

}
