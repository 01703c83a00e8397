#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"

/// Which categories of riders may ride.
namespace racedata {

/// Those that are open to a kind of race, in their order.
common::CategorySet zuzazivCategories(const platform::Database& database, const QString& raceCategory);

/// Those of the whole race. Its record has room for some 37 of them; where it is full, as in a
/// track meeting, they come from the race's table.
common::CategorySet categoriesProva(const common::Race& race);

}
