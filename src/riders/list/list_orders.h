#pragma once
#include "riders/list/list_columns.h"

/// The orders in which the rider list stands: one for each column title that sorts.
namespace riders {

struct ListOrder {
    Col column; ///< whose title chooses it
    const char* keys; ///< as orderings are written: "orden,dorsal,cognom1"
    platform::Text label; ///< says the order in words
};
const std::vector<ListOrder>& listOrders();
/// Nothing for a column that does not sort.
const ListOrder* orderOf(Col column);

/// As the riders were entered.
const ListOrder& unsorted();
/// By bib; riders who share one by their leg.
const ListOrder& byDorsal(const common::RaceKind& kind);
const ListOrder& byTeams();

/// A second choice of the start order (`orden`) turns it round.
enum class Direction { up, down };
/// Riders who stand in the order of their names, in this one. Texts count without regard to case and
/// accents, dates as dates.
ListRows ordena(const ListRows& byNames, const ListOrder& order, Direction direction = Direction::up);

}
