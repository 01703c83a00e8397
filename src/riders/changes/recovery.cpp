#include "riders/changes/recovery.h"

#include "racedata/entries/same_person.h"

#include <QSet>

namespace riders {

using racedata::hasCrossedTheLine;
using racedata::Rider;

RecoveryLosses lossesWith(const RiderTable& race, const QString& backup)
{
    const auto columns = racedata::columnsNamed<Rider>(
        {"retirat", "dorsal", "nom", "cognom1", "cognom2", "llicencia", "DNI", "codiUCI"});
    const auto riders = racedata::readRows<Rider>(race.database(), race.name(), columns, " ORDER BY dorsal");
    const auto copied = racedata::readRows<Rider>(race.database(), backup, columns);
    QSet<int> ids;
    for (const Rider& rider : riders)
        ids.insert(rider.id);
    QHash<int, const Rider*> byId;
    QMultiHash<QString, const Rider*> deletedSince;
    for (const Rider& rider : copied) {
        byId.insert(rider.id, &rider);
        if (!ids.contains(rider.id))
            deletedSince.insert(racedata::personKey(rider), &rider);
    }

    RecoveryLosses losses;
    for (const Rider& rider : riders) {
        const Rider* then = byId.value(rider.id);
        if (!then) // two entries of his need two there
            then = deletedSince.take(racedata::personKey(rider));
        if (!then)
            losses.entries.push_back(rider);
        else if (hasCrossedTheLine(rider.retirat) && !hasCrossedTheLine(then->retirat))
            losses.arrivals.push_back(rider);
    }
    return losses;
}

}
