#pragma once
#include "challenge/standings/standings.h"
#include "racedata/ranking/ranking.h"

#include <functional>
#include <numeric>

/// A list of the standings: some of its riders or teams, in order and with places. Ranking one changes nothing in the
/// standings, so any number of lists can be held side by side.
namespace challenge {

/// Points into the standings, and is good as long as their rows are neither added nor removed.
template <class Entry>
struct Placed {
    const Entry* entry;
    size_t row; ///< where it stands among the riders or teams of the standings
    int place; ///< 1, 2, 2, 4
    bool tied;

    const Entry* operator->() const { return entry; }
    QString tieMark() const { return tied ? QStringLiteral("*") : QString(); }
};

using RiderList = std::vector<Placed<RiderStanding>>;
using TeamList = std::vector<Placed<TeamStanding>>;

template <class Entry>
struct SortKey {
    std::function<racedata::ranking::SortValue(const Entry&)> value;
    bool descending = false;
    bool breaksTies = true; ///< false for the bib, which only orders those who share a place
};

template <class Entry>
using SortKeys = std::vector<SortKey<Entry>>;

/// Columns that the standings do not have are passed over.
template <class Entry>
SortKeys<Entry> keysOf(const common::Ordering& ordering)
{
    SortKeys<Entry> keys;
    for (const auto& key : ordering.keys)
        if (const auto* column = racedata::findColumn<Entry>(key.column))
            keys.push_back({[column](const Entry& entry) { return racedata::ranking::sortValue(entry, *column); },
                key.descending, qstrcmp(column->name, "dorsal") != 0});
    return keys;
}

/// Those whom `admits` takes. Neighbours share a place when all the keys that break ties are equal.
template <class Entry, class Admits>
std::vector<Placed<Entry>> ranked(const std::vector<Entry>& entries, Admits admits, const SortKeys<Entry>& keys)
{
    std::vector<size_t> rows;
    std::vector<racedata::ranking::SortValue> values;
    for (size_t row = 0; row < entries.size(); ++row) {
        if (!admits(entries[row]))
            continue;
        rows.push_back(row);
        for (const auto& key : keys)
            values.push_back(key.value(entries[row]));
    }
    const auto compared = [&](size_t a, size_t b, bool onlyTieBreakers) {
        for (size_t key = 0; key < keys.size(); ++key)
            if (keys[key].breaksTies || !onlyTieBreakers)
                if (const int order = values[a * keys.size() + key].compared(values[b * keys.size() + key]))
                    return keys[key].descending ? -order : order;
        return 0;
    };
    std::vector<size_t> order(rows.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, [&](size_t a, size_t b) { return compared(a, b, false) < 0; });

    std::vector<Placed<Entry>> list;
    list.reserve(rows.size());
    racedata::eachGroup(
        order.size(), [&](size_t a, size_t b) { return compared(order[a], order[b], true) == 0; },
        [&](size_t first, size_t last) {
            for (size_t i = first; i <= last; ++i)
                list.push_back({&entries[rows[order[i]]], rows[order[i]], int(first + 1), last > first});
        });
    return list;
}

/// As `results::prizesOf` takes them.
template <class Entry>
std::vector<int> placesOf(const std::vector<Placed<Entry>>& list)
{
    std::vector<int> places;
    for (const auto& placed : list)
        places.push_back(placed.place);
    return places;
}

}
