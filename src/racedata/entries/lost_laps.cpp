#include "racedata/entries/lost_laps.h"

#include "common/stored_names.h"
#include "racedata/event_race.h"
#include "racedata/kind_rules.h"
#include "racedata/laps/lap_field.h"

namespace racedata {

void loseLapsOfMost(platform::Transaction& transaction, const QString& table, int id, const QStringList& columns,
    const Condition& field)
{
    const Condition others = field && !Condition::hasWithdrawn() && !Condition::rider(id);
    const QString quoted = platform::quotedName(table);
    const QString laps = columns.join(u',');
    const auto oneOfMost = transaction.database().read("SELECT min(id) FROM " + quoted + others.where() + " GROUP BY "
            + laps + " ORDER BY count(*) DESC,voltesP LIMIT 1",
        others.values, [](const platform::Row& row) { return row.number(0); });
    for (const int other : oneOfMost)
        transaction.run(
            QString("UPDATE %1 SET (%2)=(SELECT %2 FROM %1 WHERE id=?) WHERE id=?").arg(quoted, laps), {other, id});
}

void loseLapsOfMost(platform::Transaction& transaction, const common::Race& race, const Rider& rider)
{
    for (const EventRace& each : racesToClassify(race))
        if (each.has(rider) && rules::byPoints.holdsFor(kindOfRace(race, each.number).type) && !isTimedByLaps(race))
            return loseLapsOfMost(transaction, tables::riders, rider.id, {"voltes", "voltesP"}, each.condition());
}

int lapsLostByMost(const platform::Database& database, const QString& event)
{
    return database.number("SELECT voltesP FROM " + platform::quotedName(event) + (!Condition::hasWithdrawn()).where()
        + " GROUP BY voltesP ORDER BY count(*) DESC,voltesP LIMIT 1");
}

void countGainedLaps(platform::Transaction& transaction, const QString& table)
{
    transaction.run(
        "UPDATE " + platform::quotedName(table) + " SET voltesG=voltesG+max(0,?1-voltesP),voltesP=max(0,voltesP-?1)",
        {lapsLostByMost(transaction, table)});
}

}
