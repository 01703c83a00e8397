#include "racedata/entries/lost_laps.h"

#include "common/stored_names.h"
#include "racedata/event_race.h"
#include "racedata/kind_rules.h"
#include "racedata/laps/lap_field.h"

namespace racedata {

void loseLapsOfMost(platform::Transaction& transaction, const QString& table, int id, const Condition& field)
{
    const Condition others = field && Condition{"id<>? AND retirat<>?", {id, letterOf(Status::withdrawn)}};
    const auto laps = transaction.database().read("SELECT voltes,voltesP FROM " + platform::quotedName(table)
            + others.where() + " GROUP BY voltes,voltesP ORDER BY count(*) DESC,voltesP LIMIT 1",
        others.values, [](const platform::Row& row) { return std::pair(row.number(0), row.number(1)); });
    for (const auto& [voltes, voltesP] : laps)
        transaction.run(
            "UPDATE " + platform::quotedName(table) + " SET voltes=?,voltesP=? WHERE id=?", {voltes, voltesP, id});
}

void loseLapsOfMost(platform::Transaction& transaction, const common::Race& race, const Rider& rider)
{
    for (const EventRace& each : racesToClassify(race))
        if (each.has(rider) && rules::byPoints.holdsFor(kindOfRace(race, each.number).type) && !isTimedByLaps(race))
            return loseLapsOfMost(transaction, tables::riders, rider.id, each.condition());
}

}
