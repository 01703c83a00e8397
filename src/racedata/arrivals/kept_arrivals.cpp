#include "racedata/arrivals/kept_arrivals.h"

#include "common/stored_names.h"
#include "racedata/arrivals/finisher.h"
#include "racedata/ranking/resets.h"
#include "racedata/rider_ids.h"
#include "racedata/timing/time_text.h"

#include <algorithm>

namespace racedata {

namespace {

const QString keptArrivals = "arribadesGuardades";

QStringList columnsOfArrival()
{
    return resultOfRider() + QStringList{"orden2", "tempsArribada"};
}

/// Start offsets may have changed his time since.
bool crossedWhen(const Finisher& rider, const Finisher& was)
{
    const auto crossing = [](const Finisher& one) {
        return one.tempsArribada.isEmpty() ? timeOfText(one.temps, one.centesimes)
                                           : common::RaceTime::stored(one.tempsArribada);
    };
    return rider.hasArrived() && crossing(rider) == crossing(was);
}

}

void forgetOutdatedArrivals(platform::Transaction& riders, const std::vector<RacesByArrival::Race>& races)
{
    if (!riders.database().hasTable(keptArrivals))
        return;
    forgetDeletedRiders(riders, keptArrivals);
    for (const RacesByArrival::Race& race : races) {
        const Condition isThere = race.riders.condition();
        platform::Values values = {race.riders.number};
        values.insert(values.end(), isThere.values.begin(), isThere.values.end());
        riders.run("DELETE FROM " + keptArrivals + " WHERE cursa=? AND id IN (SELECT id FROM " + tables::riders
                + isThere.where() + ')',
            values);
    }
}

void keepArrivals(platform::Transaction& riders, const QHash<int, int>& races)
{
    if (races.isEmpty())
        return;
    const QString columns = columnsOfArrival().join(u',');
    riders.run("CREATE TABLE IF NOT EXISTS " + keptArrivals + " AS SELECT id,0 AS cursa," + columns + " FROM "
        + tables::riders + " WHERE 0");
    for (const auto& [id, race] : races.asKeyValueRange()) {
        riders.run("DELETE FROM " + keptArrivals + " WHERE id=? AND cursa=?", {id, race});
        riders.run(
            "INSERT INTO " + keptArrivals + " SELECT id,?," + columns + " FROM " + tables::riders + " WHERE id=?",
            {race, id});
    }
}

std::set<int> returnArrivals(platform::Transaction& riders, const std::vector<RacesByArrival::Race>& races)
{
    std::set<int> returned;
    if (!riders.database().hasTable(keptArrivals))
        return returned;
    const auto columns = columnsNamed<Finisher>(columnsOfArrival());
    for (const RacesByArrival::Race& race : races) {
        const Condition isBack = race.riders.condition()
            && Condition{"id IN (SELECT id FROM " + keptArrivals + " WHERE cursa=?)", {race.riders.number}};
        const auto kept
            = readRows<Finisher>(riders, keptArrivals, columns, " WHERE cursa=? ORDER BY id", {race.riders.number});
        const auto before = readRows<Finisher>(riders, tables::riders, columns, isBack.where(), isBack.values);
        auto after = before;
        for (Finisher& rider : after) {
            const Finisher& was = *std::ranges::lower_bound(kept, rider.id, {}, &Finisher::id);
            riders.run("DELETE FROM " + keptArrivals + " WHERE id=? AND cursa=?", {rider.id, race.riders.number});
            if (crossedWhen(rider, was))
                std::tie(rider.arribada, rider.exequoArr, rider.orden2)
                    = std::tie(was.arribada, was.exequoArr, was.orden2);
            else if (rider.isOnTheRoad())
                rider = was;
            else
                continue;
            returned.insert(rider.id);
        }
        changeRows(riders, tables::riders, before, after, columns);
    }
    return returned;
}

void forgetArrivals(platform::Transaction& riders)
{
    riders.run("DROP TABLE IF EXISTS " + keptArrivals);
}

}
