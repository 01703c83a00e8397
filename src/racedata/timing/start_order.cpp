#include "racedata/timing/start_order.h"

#include "racedata/clubs/same_club.h"

#include <algorithm>

namespace racedata {

namespace {

void separateClubs(StartList& list, size_t from)
{
    for (auto place = list.begin() + std::ptrdiff_t(std::max<size_t>(from, 1)); place < list.end(); ++place) {
        const QString& before = (*std::prev(place))->club;
        const auto other
            = std::find_if(place, list.end(), [&](const Starter* starter) { return !sameClub(starter->club, before); });
        if (other == list.end())
            return;
        std::rotate(place, other, std::next(other));
    }
}

/// Sorts before everybody who starts later when the winner of the first run starts last.
bool isSlower(const Starter* a, const Starter* b)
{
    const auto keyOf = [](const Starter* s) {
        const auto time = s->time({1});
        return std::tuple(!time, time, s->dorsal);
    };
    return keyOf(a) > keyOf(b);
}

}

void numera(const StartList& list, int serie)
{
    int order = 0;
    for (Starter* starter : list)
        starter->setOrder(serie, ++order);
}

StartList sorteig(StartList entrants, const std::vector<int>& predetermined, std::mt19937& lot)
{
    auto drawn = entrants.begin();
    for (const int dorsal : predetermined)
        drawn = std::stable_partition(drawn, entrants.end(), [&](const Starter* s) { return s->dorsal == dorsal; });
    std::shuffle(drawn, entrants.end(), lot);
    if (!entrants.empty())
        separateClubs(entrants, size_t(drawn - entrants.begin()));
    return entrants;
}

StartList ordreSegonaManga(StartList entrants, SecondRunOrder order)
{
    std::stable_sort(entrants.begin(), entrants.end(), isSlower);
    if (order == SecondRunOrder::asInFirstRun) {
        const auto timed
            = std::find_if(entrants.begin(), entrants.end(), [](const Starter* s) { return s->time({1}).has_value(); });
        std::stable_sort(timed, entrants.end(), [](const Starter* a, const Starter* b) { return a->orden < b->orden; });
    }
    return entrants;
}

void ordreSortidaCRI(const StartList& entrants, const std::vector<common::CategorySet>& groups, int serie)
{
    StartList inOrder = entrants;
    std::stable_sort(inOrder.begin(), inOrder.end(), [&](const Starter* a, const Starter* b) {
        return serie == 2 ? isSlower(a, b) : std::tuple(a->orden, -a->dorsal) < std::tuple(b->orden, -b->dorsal);
    });
    auto first = inOrder.begin();
    for (const common::CategorySet& group : groups)
        first = std::stable_partition(
            first, inOrder.end(), [&](const Starter* starter) { return group.contains(starter->categoria); });
    const auto isDrawn = [serie](const Starter* starter) { return starter->order(serie) > 0; };
    // Who has not been drawn stays out, unless this is the draw.
    if (std::ranges::any_of(inOrder, isDrawn))
        inOrder.erase(std::stable_partition(first, inOrder.end(), isDrawn), inOrder.end());
    numera(inOrder, serie);
}

}
