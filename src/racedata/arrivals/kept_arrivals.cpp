#include "racedata/arrivals/kept_arrivals.h"

#include "common/stored_names.h"
#include "racedata/ranking/resets.h"
#include "racedata/rider_ids.h"
#include "racedata/timing/time_text.h"

#include <algorithm>
#include <set>

namespace racedata {

namespace {

const QString keptTable = "arribadesGuardades";

using Finishers = std::vector<Finisher>;

std::optional<common::RaceTime> crossingOf(const Finisher& rider)
{
    return rider.tempsArribada.isEmpty() ? timeOfText(rider.temps, rider.centesimes)
                                         : common::RaceTime::stored(rider.tempsArribada);
}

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

}

const Columns<Finisher>& columnsOfArrival()
{
    static const auto columns = columnsNamed<Finisher>(resultOfRider() + QStringList{"orden2", "tempsArribada"});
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
    return {"retirat='R' AND coalesce(IRM,'')='DNS' AND (arribada>0 OR coalesce(temps,'')<>'')", {}};
}

void forgetOutdatedArrivals(platform::Transaction& riders, const QString& race, const Condition& ridersOfRace)
{
    if (!riders.database().hasTable(keptTable))
        return;
    forgetDeletedRiders(riders, keptTable);
    const auto areNot = [](const Condition& riders) { return Condition{"NOT (" + riders.text + ')', riders.values}; };
    const Condition outdated = areNot(Condition::hasCrossedTheLine()) && areNot(areAbsentWithFinish()) && ridersOfRace;
    platform::Values values = {race};
    values.insert(values.end(), outdated.values.begin(), outdated.values.end());
    riders.run("DELETE FROM " + keptTable + " WHERE id IN (SELECT id FROM " + keptTable
            + " WHERE cursa=? AND id IN (SELECT id FROM " + tables::riders + outdated.where() + "))",
        values);
}

bool crossedWhen(const Finisher& rider, const Finisher& was)
{
    return rider.hasArrived() && crossingOf(rider) == crossingOf(was);
}

Finishers withThoseAway(const Finishers& arrivals, const Finishers& kept, const QHash<int, int>& placesAtLine)
{
    Finishers all = arrivals;
    std::ranges::copy_if(kept, std::back_inserter(all),
        [&](const Finisher& was) { return std::ranges::count(arrivals, was.id, &Finisher::id) == 0; });
    if (all.size() == arrivals.size())
        return all;
    if (haveNumbersOf(arrivals, kept)) {
        std::ranges::stable_sort(
            all, {}, [](const Finisher& rider) { return std::pair(rider.arribada, rider.orden2); });
        return all;
    }
    all.resize(arrivals.size());
    const auto isThere = [&](const Finisher& was) {
        return std::ranges::any_of(
            all, [&](const Finisher& rider) { return rider.id == was.id && crossedWhen(rider, was); });
    };
    const auto isNewAndAhead = [&](const Finisher& rider, const Finisher& away) {
        return std::ranges::count(kept, rider.id, &Finisher::id) == 0 && isAhead(rider, away, placesAtLine);
    };
    size_t place = 0; // behind whoever stood ahead
    int numberAhead = 0; // his, as he is kept
    for (auto each = kept.begin(); each != kept.end(); ++each) {
        auto found = std::ranges::find(all, each->id, &Finisher::id);
        if (found == all.end()) {
            Finisher away = *each;
            const auto isTied = [&](const Finisher& other) { return other.arribada == each->arribada; };
            const auto next = std::find_if(each + 1, std::find_if_not(each + 1, kept.end(), isTied), isThere);
            if (numberAhead == each->arribada) {
                away.arribada = all[place - 1].arribada;
            } else if (next != kept.end() && isTied(*next)) {
                place = size_t(std::ranges::find(all, next->id, &Finisher::id) - all.begin());
                away.arribada = all[place].arribada;
            } else {
                while (place < all.size()
                    && ((place > 0 && all[place - 1].arribada == all[place].arribada)
                        || isNewAndAhead(all[place], away)))
                    ++place;
                away.arribada = -each->arribada; // nobody else's, until all are numbered again
            }
            found = all.insert(all.begin() + std::ptrdiff_t(place), away);
        } else if (!crossedWhen(*found, *each)) {
            continue;
        }
        place = size_t(found - all.begin()) + 1;
        numberAhead = each->arribada;
    }
    numberAgain(all);
    return all;
}

}
