#include "racedata/arrivals/kept_arrivals.h"

#include "common/stored_names.h"
#include "racedata/result_columns.h"

#include <algorithm>
#include <compare>

namespace racedata {

namespace {

const QString keptTable = "arribadesGuardades";

using Finishers = std::vector<Finisher>;

bool haveNumbersOf(const Finishers& arrivals, const Finishers& kept)
{
    QHash<int, int> numbers;
    for (const Finisher& rider : kept)
        numbers[rider.id] = rider.arribada;
    return std::ranges::all_of(
        arrivals, [&](const Finisher& rider) { return numbers.value(rider.id) == rider.arribada; });
}

/// From 1 on. Those who stand together with one number keep one, and are tied if one of them was.
void numberAgain(Finishers& arrivals)
{
    for (auto first = arrivals.begin(); first != arrivals.end();) {
        const auto last = std::find_if(
            first, arrivals.end(), [&](const Finisher& rider) { return rider.arribada != first->arribada; });
        const bool areTied = last - first > 1
            && std::any_of(first, last, [](const Finisher& one) { return !one.exequoArr.isEmpty(); });
        const int number = int(first - arrivals.begin()) + 1;
        for (int ahead = 0; first != last; ++first, ++ahead) {
            first->arribada = number;
            if (areTied) {
                first->exequoArr = "*";
                first->orden2 = ahead;
            }
        }
    }
}

/// By the result, and by the line where that is the same.
bool isAhead(const Finisher& rider, const Finisher& other, const QHash<int, int>& placesAtLine)
{
    const auto crossed = crossingOf(rider), otherCrossed = crossingOf(other);
    if (rider.voltes == other.voltes && crossed == otherCrossed)
        return placesAtLine.contains(rider.id) && placesAtLine[rider.id] < placesAtLine.value(other.id);
    return crossed && std::pair(rider.voltes, crossed) < std::pair(other.voltes, otherCrossed);
}

/// The others may have been put right among themselves: he comes where the fewest who stood ahead of him are behind him
/// now, or the other way round; of several such places, behind who stood next ahead. Nobody comes between riders who
/// share a number, unless it was his too.
void putBack(Finishers& all, Finisher away, int nextAhead, const auto& stoodTo)
{
    size_t place = 0;
    int exchanged = 0, fewest = 0; // more than at the first place
    for (size_t next = 1; next <= all.size(); ++next) {
        const Finisher& ahead = all[next - 1];
        const std::weak_ordering stood = stoodTo(ahead, away);
        exchanged += is_lt(stood) ? -1 : is_gt(stood) ? 1 : 0;
        const bool isOpen = next == all.size() || all[next].arribada != ahead.arribada || is_eq(stood);
        if (isOpen && (exchanged < fewest || (exchanged == fewest && ahead.id == nextAhead))) {
            fewest = exchanged;
            place = next;
        }
    }
    if (place > 0 && is_eq(stoodTo(all[place - 1], away)))
        away.arribada = all[place - 1].arribada;
    else if (place < all.size() && is_eq(stoodTo(all[place], away)))
        away.arribada = all[place].arribada;
    else
        away.arribada = -away.id; // nobody else's, until all are numbered again
    all.insert(all.begin() + std::ptrdiff_t(place), away);
}

}

const Columns<Finisher>& columnsOfArrival()
{
    static const auto columns
        = columnsNamed<Finisher>(resultColumns(ResultOf::arrival) + QStringList{"orden2", "tempsArribada"});
    return columns;
}

Finishers keptArrivals(const platform::Database& riders, const QString& race)
{
    return riders.hasTable(keptTable)
        ? readRows<Finisher>(riders, keptTable, columnsOfArrival(), " WHERE cursa=? ORDER BY rowid", {race})
        : Finishers();
}

void keepArrivals(platform::Transaction& riders, const QString& race, const Finishers& arrivals)
{
    QStringList names = {"id", "cursa"};
    for (const auto* column : columnsOfArrival())
        names.append(column->name);
    riders.run("CREATE TABLE IF NOT EXISTS " + keptTable + " (" + names.join(u',') + ')');
    riders.run("DELETE FROM " + keptTable + " WHERE cursa=?", {race});
    for (const Finisher& rider : arrivals) {
        platform::Values values = {rider.id, race};
        std::ranges::move(valuesOf(rider, columnsOfArrival()), std::back_inserter(values));
        riders.run(platform::insertStatement(keptTable, names), values);
    }
}

Condition areAbsentWithFinish()
{
    return Condition::didNotStart() && Condition{"arribada>0 OR coalesce(temps,'')<>''", {}};
}

void forgetOutdatedArrivals(platform::Transaction& riders, const QString& race, const Condition& ridersOfRace)
{
    if (!riders.database().hasTable(keptTable))
        return;
    const Condition outdated = !(Condition::hasCrossedTheLine() || areAbsentWithFinish()) && ridersOfRace;
    riders.run("DELETE FROM " + keptTable + " WHERE id IN (SELECT id FROM " + keptTable
            + " WHERE cursa=? AND id IN (SELECT id FROM " + tables::riders + outdated.where() + "))",
        outdated.valuesBehind({race}));
}

bool crossedWhen(const Finisher& rider, const Finisher& was)
{
    return rider.hasArrived() && crossingOf(rider) == crossingOf(was);
}

Finishers withThoseAway(const Finishers& arrivals, const Finishers& kept, const QHash<int, int>& placesAtLine)
{
    const auto isAway = [&](const Finisher& was) { return std::ranges::count(arrivals, was.id, &Finisher::id) == 0; };
    if (std::ranges::none_of(kept, isAway))
        return arrivals;
    Finishers all = arrivals;
    if (haveNumbersOf(arrivals, kept)) {
        std::ranges::copy_if(kept, std::back_inserter(all), isAway);
        std::ranges::stable_sort(
            all, {}, [](const Finisher& rider) { return std::pair(rider.arribada, rider.orden2); });
        return all;
    }
    QHash<int, int> numbers; // by id, as they are kept; none of those who have got another time since
    for (const Finisher& was : kept) {
        const auto rider = std::ranges::find(arrivals, was.id, &Finisher::id);
        if (was.arribada > 0 && (rider == arrivals.end() || crossedWhen(*rider, was)))
            numbers[was.id] = was.arribada;
    }
    const auto stoodTo = [&](const Finisher& rider, const Finisher& away) -> std::weak_ordering {
        const int number = numbers.value(rider.id), other = numbers.value(away.id);
        if (number > 0 && other > 0)
            return number <=> other;
        return isAhead(rider, away, placesAtLine) ? std::weak_ordering::less : std::weak_ordering::greater;
    };
    int nextAhead = 0; // by id
    for (const Finisher& was : kept) {
        if (isAway(was))
            putBack(all, was, nextAhead, stoodTo);
        if (numbers.contains(was.id))
            nextAhead = was.id;
    }
    numberAgain(all);
    return all;
}

}
