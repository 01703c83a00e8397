#pragma once
#include "timetrial/start/given_starts.h"

namespace timetrial {

/// Groups of categories that start one after the other, the least important first.
using CategoryOrder = std::vector<common::CategorySet>;
inline constexpr size_t mostCategoryGroups = 14;

CategoryOrder categoryOrderOf(const common::Race& race);
void esborraOrdreCategories(const common::Race& race);

enum class Cup { tarvenca, espanya };
CategoryOrder categoryOrderOf(const common::Folders& folders, Cup cup);

/// Puts the group behind the others, without the categories that start earlier.
void appendGroup(CategoryOrder& groups, const common::CategorySet& group);

/// Keeps the groups for the next time, orders the run in work by them and gives it new start times. Gives what the
/// operator must know.
QString ordenaPerCategories(Trial& trial, const CategoryOrder& groups, SeenStarts which = SeenStarts::stay);

}
