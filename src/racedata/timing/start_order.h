#pragma once
#include "common/values/category_set.h"
#include "racedata/timing/starter.h"

#include <algorithm>
#include <random>
#include <ranges>

/// The ways to a start order. Each gives the riders in the order in which they start.
namespace racedata {

using StartList = std::vector<Starter*>;

/// A start list as it leaves: a start that was changed by hand may be in front of others, or behind them. Whoever has
/// none yet stays behind the one before him.
template <class List>
List inTurn(List list, int serie)
{
    std::vector<std::pair<common::RaceTime, typename List::value_type>> turns;
    for (auto& starter : list) {
        const common::RaceTime before = turns.empty() ? common::RaceTime() : turns.back().first;
        const common::RaceTime start = starter->start(serie).value_or(before);
        turns.emplace_back(start, std::move(starter));
    }
    std::ranges::stable_sort(turns, {}, [](const auto& turn) { return turn.first; });
    std::ranges::move(turns | std::views::values, list.begin());
    return list;
}

/// 1, 2, 3 ... as they stand.
void numera(const StartList& list, int serie);

/// The bibs that were set beforehand, in that order, then the others by lot. No two of these follow each other who
/// ride for one club, as long as another club is left.
StartList sorteig(StartList entrants, const std::vector<int>& predetermined, std::mt19937& lot);

/// Who has no time in the first run starts first, the highest bib before the others; then the others from the slowest
/// to the winner, or as in the first run.
enum class SecondRunOrder { winnerLast, asInFirstRun };
StartList ordreSegonaManga(StartList entrants, SecondRunOrder order);

/// Numbers the riders group after group. Within a group they keep their order; in the second run the slowest of the
/// first starts first. Who is in no group starts behind them, if he had a number.
void ordreSortidaCRI(const StartList& entrants, const std::vector<common::CategorySet>& groups, int serie);

}
