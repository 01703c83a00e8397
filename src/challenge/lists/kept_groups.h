#pragma once
#include "common/values/category_set.h"

#include <vector>

/// Lap groups change from race to race, and some categories have no race today. Where points are given by lap groups,
/// these tell in which general such categories stand.
namespace challenge {

/// The categories of each lap group of a race.
using LapGroups = std::vector<common::CategorySet>;

/// Today's groups with the categories that only earlier races had; the latest of these comes first. Categories without
/// a race today join the one group that has riders of their last group and has never ridden apart from them. Where
/// there is none, or several, they are a group of their own.
LapGroups withAbsentCategories(const LapGroups& today, const std::vector<LapGroups>& earlier);

}
