#pragma once
#include "racedata/track/entrant.h"
#include "racedata/track/event_kinds.h"
#include "racedata/track/points_rules.h"

#include <span>

/// Orders and places in one event of a track meeting. Works on pointers, so that the rows keep their order.
namespace racedata {

/// Stable. A rider without a time comes after all who have one.
void sortEntrants(std::span<Entrant*> entrants, const std::vector<Criterion>& order);

/// Laps that one of them was entered as having gained become laps that all others have lost. Where they are worth
/// points they have become these, and nobody has lost any.
void countFromLeader(std::span<Entrant* const> placed, const PointsRules& rules);

/// Those who have a result, as they were entered.
std::vector<Entrant*> finishersOf(std::vector<Entrant>& entrants);

/// Puts them into the order of the classification and gives them `clasificacio` and `exequo`: 1, 2, 2, 4.
void ordenaProva(std::span<Entrant*> entrants, const Discipline& discipline, const PointsRules& rules);

}
