#pragma once
#include "racedata/categories/category_of_rider.h"
#include "racedata/categories/category_table.h"
#include "riders/list/rider_list.h"

namespace riders {

/// Who gets a category by its ages of this year. Women get the women's one of that age, where the race
/// has one.
racedata::AgeGroup bornFor(const RiderList& list, const racedata::Category& category);

}
