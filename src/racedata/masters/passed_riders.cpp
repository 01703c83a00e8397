#include "racedata/masters/passed_riders.h"

#include "common/stored_names.h"
#include "racedata/entries/paired_riders.h"

namespace racedata {

Merged passaInscripcioAMaster(const platform::Database& race, const QString& masters, const QString& table,
    DorsalsDelMaster bibs, const platform::Reached& reached)
{
    platform::Database database(masters);
    platform::Transaction transaction(database);
    const auto columns = columnsNamed<Rider>({"copa", "dorsal", "nom", "cognom1", "cognom2", "categoria", "llicencia",
        "DNI", "codiUCI", "abrClub", "club", "publicitat", "nacio", "nTransponder", "federado", "competicion",
        "federacio", "eMail", "mobil", "caducitat", "sexe"});
    const PairedRiders pairs(KnownRider::allOf(race, tables::riders), KnownRider::allOf(transaction, table),
        PairedRiders::Lists::ofAnyRaces);
    Merged merged;
    auto riders = readRows<Rider>(race, tables::riders, columns, "ORDER BY id");
    for (qint64 done = 0; Rider & rider : riders) {
        if (platform::isGivenUp(reached, done++, qint64(riders.size())))
            return {};
        if (const auto holder = pairs.rowOf(rider.id)) {
            if (pairs.bringsNumber(rider.id))
                merged.updated += posaCamp(transaction, table, "DNI", rider.DNI, Condition::rider(*holder));
            continue;
        }
        if (pairs.sameRider(rider.id) != rider.id)
            continue;
        if (bibs == DorsalsDelMaster::cap || (bibs == DorsalsDelMaster::marcats && rider.copa != u"*"))
            rider.dorsal = 0;
        addRow(transaction, table, rider, columns);
        ++merged.added;
    }
    if (platform::isGivenUp(reached))
        return {};
    transaction.commit();
    return merged;
}

}
