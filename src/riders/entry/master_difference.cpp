#include "riders/entry/master_difference.h"

#include "platform/failure.h"
#include "racedata/conditions.h"
#include "racedata/track/track_events.h"
#include "riders/other_stages.h"

namespace riders {

using racedata::Rider;

namespace {

bool change(const RiderTable& table, const Rider& before, const Rider& after)
{
    bool changed = false;
    storeWithIdentities(table, [&](platform::Transaction& transaction) {
        if (table.isRace() && after.DNI != before.DNI) {
            if (const auto taken = comprovaDNIRepetit(transaction, table.name(), after))
                throw platform::Failure(taken->message);
            canviaDNIProves(transaction, table, before.DNI, after.DNI);
        }
        changed = racedata::canviaCorredor(transaction, table.name(), before, after);
    });
    return changed;
}

}

void canviaDNIProves(
    platform::Transaction& transaction, const RiderTable& table, const QString& before, const QString& after)
{
    if (table.isRace())
        for (const QString& event : racedata::eventTables(*table.race()))
            racedata::posaCamp(transaction, event, "DNI", after, racedata::Condition::equal("DNI", before));
}

bool apply(TransferAnswer answer, const racedata::TransferOptions& options, const RiderTable& inscripcio,
    const MasterDifference& difference)
{
    const auto& [master, delMaster, inscrit] = difference;
    switch (answer) {
    case TransferAnswer::canviarInscripcio:
    case TransferAnswer::automatic:
        return change(inscripcio, inscrit, inscripcioAmbDadesDelMaster(inscrit, delMaster, options));
    case TransferAnswer::canviarMaster:
        return change(master, delMaster, masterAmbDadesDeLaInscripcio(delMaster, inscrit, options));
    default:
        return false;
    }
}

}
