#pragma once
#include "common/values/category_set.h"
#include "racedata/categories/category_table.h"

namespace setup {

/// The categories that can be picked for the race of a database.
struct OfferedCategories {
    QString raceCategory; ///< word of the kind of race; empty for masters
    int season = 0; ///< in which it counts how old riders become
    std::vector<racedata::Category> open; ///< to this kind of race, and those chosen already
    std::vector<racedata::Category> all;
};
/// For the race in the folder of the database, or those of the series there, unless a kind of race is given.
OfferedCategories offeredCategories(
    const platform::Database& database, const common::CategorySet& chosen, const QString& raceCategory = {});

/// "2008 - 2007": when the riders were born who have a category in this season, the youngest first.
QString birthYears(const racedata::Category& category, int season);

}
