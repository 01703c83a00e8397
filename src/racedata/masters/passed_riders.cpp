#include "racedata/masters/passed_riders.h"

#include "common/names.h"
#include "common/stored_names.h"

namespace racedata {

namespace {

QString codeKey(const QString& code)
{
    return code.trimmed().toUpper();
}

QString fullNameKey(const Rider& rider)
{
    return common::nameKey((rider.cognom1 + u' ' + rider.cognom2 + u' ' + rider.nom).simplified());
}

std::optional<int> idIn(const QHash<QString, int>& ids, const QString& key)
{
    const auto id = ids.constFind(key);
    return key.isEmpty() || id == ids.cend() ? std::nullopt : std::optional(*id);
}

}

QString identityOf(const Rider& rider)
{
    return codeKey(rider.DNI);
}

KnownRiders::KnownRiders(const platform::Database& database, const QString& table)
{
    const auto columns = columnsNamed<Rider>({"DNI", "llicencia", "nom", "cognom1", "cognom2"});
    Rider rider;
    database.each(selectStatement(table, columns), {}, [&](const platform::Row& row) {
        takeRow(row, columns, rider);
        add(rider);
    });
}

std::optional<int> KnownRiders::find(const Rider& rider) const
{
    const QString identity = identityOf(rider);
    return identity.isEmpty() ? findWithoutIdentity(rider) : idIn(byIdentity_, identity);
}

std::optional<int> KnownRiders::findWithoutIdentity(const Rider& rider) const
{
    const auto byLicence = idIn(byLicence_, codeKey(rider.llicencia));
    return byLicence ? byLicence : idIn(byName_, fullNameKey(rider));
}

void KnownRiders::add(const Rider& rider)
{
    byIdentity_.insert(identityOf(rider), rider.id);
    byLicence_.insert(codeKey(rider.llicencia), rider.id);
    byName_.insert(fullNameKey(rider), rider.id);
}

int passaInscripcioAMaster(
    const platform::Database& race, platform::Transaction& masters, const QString& table, DorsalsDelMaster bibs)
{
    const auto columns = columnsNamed<Rider>({"copa", "dorsal", "nom", "cognom1", "cognom2", "categoria", "llicencia",
        "DNI", "codiUCI", "abrClub", "club", "publicitat", "nacio", "nTransponder", "federado", "competicion",
        "federacio", "eMail", "mobil", "caducitat", "sexe"});
    KnownRiders known(masters, table);
    int added = 0;
    for (Rider& rider : readRows<Rider>(race, tables::riders, columns, "ORDER BY id")) {
        if (known.find(rider))
            continue;
        if (bibs == DorsalsDelMaster::cap || (bibs == DorsalsDelMaster::marcats && rider.copa != u"*"))
            rider.dorsal = 0;
        addRow(masters, table, rider, columns);
        known.add(rider);
        ++added;
    }
    return added;
}

}
