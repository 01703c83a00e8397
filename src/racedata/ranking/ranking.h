#pragma once
#include "common/race/race_kind.h"
#include "common/race/registre_cursa.h"
#include "common/values/ordering.h"
#include "common/values/times.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/rider.h"

#include <algorithm>

/// Turns rows in memory into a classification: order them, mark who is tied, give places,
/// totals and gaps. Works on riders and on teams alike; nothing is read or stored here.
namespace racedata {

namespace ranking {
/// What a row is sorted by in one column. As the database would order two values: numbers by
/// size, texts without regard to case; but 100 hours are more than 99, and no time is more than any.
struct SortValue {
    double number = 0;
    QStringView text;

    int compared(const SortValue& other) const
    {
        if (number != other.number)
            return number < other.number ? -1 : 1;
        return text.compare(other.text, Qt::CaseInsensitive);
    }
};

SortValue sortValue(const QString& text, const char* column);

template <class Entry>
SortValue sortValue(const Entry& row, const ColumnOf<Entry>& column)
{
    return std::visit(
        [&](auto member) -> SortValue {
            if constexpr (std::is_same_v<decltype(member), QString Entry::*>)
                return sortValue(row.*member, column.name);
            else
                return {double(row.*member), {}};
        },
        column.member);
}

template <class Entry>
struct SortKey {
    const ColumnOf<Entry>* column;
    bool descending;

    /// Below 0 when `value` comes ahead of the other, above 0 when behind.
    int compared(const SortValue& value, const SortValue& other) const
    {
        return descending ? other.compared(value) : value.compared(other);
    }
};

/// Columns that the rows have not say nothing.
template <class Entry>
std::vector<SortKey<Entry>> sortKeys(const common::Ordering& ordering)
{
    std::vector<SortKey<Entry>> keys;
    for (const auto& key : ordering.keys)
        if (const auto* column = findColumn<Entry>(key.column))
            keys.push_back({column, key.descending});
    return keys;
}
}

/// Stable, so rows that the ordering leaves equal keep the order in which they came.
template <class Entry>
void sortBy(std::vector<Entry>& rows, const common::Ordering& ordering)
{
    const auto keys = ranking::sortKeys<Entry>(ordering);

    // Rows are large, so it is their places that are sorted, by values that lie side by side.
    std::vector<ranking::SortValue> values;
    values.reserve(rows.size() * keys.size());
    std::vector<size_t> places;
    for (const Entry& row : rows) {
        places.push_back(places.size());
        for (const auto& key : keys)
            values.push_back(ranking::sortValue(row, *key.column));
    }
    std::stable_sort(places.begin(), places.end(), [&](size_t a, size_t b) {
        for (size_t key = 0; key < keys.size(); ++key)
            if (const int order = keys[key].compared(values[a * keys.size() + key], values[b * keys.size() + key]))
                return order < 0;
        return false;
    });

    // Where a row has gone, the one that belongs there follows, until a ring of them is closed.
    for (size_t first = 0; first < rows.size(); ++first) {
        if (places[first] == first)
            continue;
        Entry held = std::move(rows[first]);
        size_t gap = first;
        for (size_t next = places[gap]; next != first; next = places[gap]) {
            rows[gap] = std::move(rows[next]);
            places[gap] = gap;
            gap = next;
        }
        rows[gap] = std::move(held);
        places[gap] = gap;
    }
}

/// The one that `sortBy` would put first; nobody of none. `valueOf(row, column)` is what a row is sorted by there, and
/// is asked only of those that the columns before have left level with the first.
template <class Rows, class ValueOf>
auto firstBy(const Rows& rows, const common::Ordering& ordering, ValueOf valueOf)
{
    using Entry = std::ranges::range_value_t<Rows>;
    std::vector<const Entry*> level;
    for (const Entry& row : rows)
        level.push_back(&row);
    for (const auto& key : ranking::sortKeys<Entry>(ordering)) {
        if (level.size() < 2)
            break;
        ranking::SortValue first = valueOf(*level.front(), *key.column);
        size_t count = 1;
        for (size_t next = 1; next < level.size(); ++next) {
            const ranking::SortValue value = valueOf(*level[next], *key.column);
            const int order = key.compared(value, first);
            if (order < 0) {
                first = value;
                count = 0;
            }
            if (order <= 0)
                level[count++] = level[next];
        }
        level.resize(count);
    }
    return level.empty() ? nullptr : level.front();
}

/// Equal in every column of the key, column by column, case included.
template <class Entry>
bool tied(const Entry& a, const Entry& b, const Columns<Entry>& key)
{
    return !key.empty() && std::all_of(key.begin(), key.end(), [&](const auto* column) {
        return std::visit([&](auto member) { return a.*member == b.*member; }, column->member);
    });
}

/// Marks each row with "*" in `exequo` when it is tied with its neighbour, else takes the mark away.
template <class Entry>
void marcarExequo(std::vector<Entry>& rows, const Columns<Entry>& key)
{
    for (size_t i = 0; i < rows.size(); ++i) {
        const bool above = i > 0 && tied(rows[i - 1], rows[i], key);
        const bool below = i + 1 < rows.size() && tied(rows[i], rows[i + 1], key);
        rows[i].exequo = above || below ? "*" : "";
    }
}

/// What tied rows get for their points: the first place of their group, or the mean of its places.
enum class TiedPoints { firstPlace, meanPlace };

inline TiedPoints tiedPoints(const common::RegistreCursa& record)
{
    return record.modeExequo == 1 ? TiedPoints::meanPlace : TiedPoints::firstPlace;
}

/// Calls `group(first, last)` for each run of rows in which every row continues the one before it.
template <class Continues, class Group>
void eachGroup(size_t count, Continues continues, Group group)
{
    for (size_t first = 0; first < count;) {
        size_t last = first;
        while (last + 1 < count && continues(last, last + 1))
            ++last;
        group(first, last);
        first = last + 1;
    }
}

inline double pointsPlace(size_t first, size_t last, TiedPoints points)
{
    return points == TiedPoints::meanPlace ? double(first + last + 2) / 2 : double(first + 1);
}

/// Places 1, 2, 2, 4: rows that are marked and equal in the key share one. `place` is the
/// column that takes them. The place by which points are given goes into `puntometro`, unless
/// that is a sort key of this very classification (no `points`).
template <class Entry>
void posarClassificacio(std::vector<Entry>& rows, const Columns<Entry>& key, std::optional<TiedPoints> points,
    int Entry::*place = &Entry::clasificacio)
{
    const auto continues = [&](size_t a, size_t b) {
        return rows[a].exequo == "*" && rows[b].exequo == "*" && tied(rows[a], rows[b], key);
    };
    eachGroup(rows.size(), continues, [&](size_t first, size_t last) {
        for (size_t i = first; i <= last; ++i) {
            rows[i].*place = int(first + 1);
            if (points)
                rows[i].puntometro = pointsPlace(first, last, *points);
        }
    });
}

/// Numbers the arrivals: whoever has crossed together with the one before him shares his place.
template <class Entry, class Together>
void posarPuntometro(std::vector<Entry>& rows, Together together, TiedPoints points)
{
    eachGroup(rows.size(), together, [&](size_t first, size_t last) {
        for (size_t i = first; i <= last; ++i) {
            rows[i].arribada = int(first + 1);
            rows[i].puntometro = pointsPlace(first, last, points);
        }
    });
}

/// How times become totals in a race.
struct TotalRules {
    common::RaceKind kind;
    /// Laps of the race, to stretch the time of lapped riders to the full distance; 0 for no stretch.
    double laps = 0;
    /// Stage races and challenges by time count bonuses and penalties elsewhere.
    bool withBonuses = true;

    static TotalRules of(const common::RegistreCursa& record, common::RaceKind kind, int race, bool withBonuses);

    /// Nothing for riders without a time, and for those who lack the whole distance.
    template <class Entry>
    std::optional<common::RaceTime> totalOf(const Entry& rider) const
    {
        const auto time = common::RaceTime::stored(rider.temps);
        return time ? total(*time, rider.voltes, addedToTime(rider), rider.puntos) : std::nullopt;
    }

private:
    std::optional<common::RaceTime> total(
        common::RaceTime time, int lapsLost, common::RaceTime added, int points) const;
};

/// `tempsTotal` from `temps`, laps behind, penalty, bonus and, where they are seconds, points.
void calculaTempsTotal(std::vector<Rider>& riders, const TotalRules& rules);

/// Adds a stage (`temps`, `centesimes`, `puntometroEta`) to the general classification before
/// it (`tempsTotal`, `centesimesTotals`, `puntometro`); the sums stand in `tempsGen`,
/// `centesimesGen` and `puntometroGen`. Thousandths have no carry: they only break ties. Who
/// lacks a time in one of the two has no general time.
void acumulaGeneral(std::vector<Rider>& riders);

/// What officials enter where nobody can come too late: the most that the finish takes.
inline constexpr double noTimeLimit = 199;
/// The last time within the limit, to the second: the winner's and so many percent of it.
/// Nothing without a winner's time or a limit; nobody is too late then.
std::optional<common::RaceTime> tancamentControl(std::optional<common::RaceTime> winner, double percent);

/// How much later a time is than the first one: "7" "seg.", "1:05" "min."; for the same time
/// only the unit " mt."; nothing when one of them is missing or the first is the later one.
struct Gap {
    QString text;
    QString unit;

    static Gap between(const QString& first, const QString& later);
};

/// The gap of each row to the first, which has none itself.
template <class Entry>
void calculaDiferencies(std::vector<Entry>& rows, QString Entry::*time, QString Entry::*gap, QString Entry::*unit)
{
    for (size_t i = 0; i < rows.size(); ++i) {
        const Gap behind = i > 0 ? Gap::between(rows.front().*time, rows[i].*time) : Gap();
        rows[i].*gap = behind.text;
        rows[i].*unit = behind.unit;
    }
}

/// Laps between the first of a list and another of its riders. The winner of another list may have lapped both.
inline int lapsBehind(const Rider& first, const Rider& rider)
{
    return std::max(rider.voltes - first.voltes, 0);
}

/// The gaps in `tempsTotal`, in `diferencia` and `Unitats`. Who is laps behind the first has their number
/// for a gap; `lapsWord` is what reports print behind it. Where fractions of a second decide, who is only these
/// behind has no gap, and is not in the first one's time either.
void calculaDiferencies(std::vector<Rider>& riders, common::RaceKind kind, const QString& lapsWord);

/// The laps due of a category's leader who has begun his last lap; nothing as long as none has.
/// The riders are ranked within their categories (`ClasCat`).
std::optional<int> comprovaLiderUltimaVolta(const std::vector<Rider>& riders, int lap);

}
