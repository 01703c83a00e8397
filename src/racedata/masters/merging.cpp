#include "racedata/masters/merging.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/copies.h"
#include "racedata/entries/registration.h"

#include <QDate>

namespace racedata {

using platform::Database;
using platform::quotedName;

namespace {

const struct {
    QString table;
    QString historial;
    QString columnaData;
} federations[] = {
    {"MasterTORV", "Mescle el Master de la TORV - ", "fechaActualizacionTORV"},
    {"MasterTarvenca", "Mescle el Master de la ZKR - ", "fecfaActualizacionTarvenca"},
    {"MasterBalear", "Mescle el Master de la Bal - ", ""},
    {"MasterMadrileña", "Mescle el Master de la Mad - ", ""},
};

/// The national file knows no transponders, addresses or telephones.
QString updatedColumns(const QString& source)
{
    return "copa,retirat,dorsal,nom,cognom1,cognom2,categoria,llicencia,codiUCI,abrClub,club,publicitat,clas1,clas2,"
           "clas3,clas4,nacio,federado,competicion,federacio,"
        + QString(source == "MasterTORV" ? "fecha" : "nTransponder,eMail,mobil,tarvenca");
}

Identity identityOf(const QString& DNI, const QString& llicencia, const QString& name)
{
    const QString number = DNI.trimmed().toUpper();
    return {number, llicencia.trimmed().toUpper(), number.isEmpty() ? name.simplified().toUpper() : QString()};
}

std::vector<std::pair<int, Identity>> identitiesOf(const Database& database, const QString& table)
{
    return database.read(
        "SELECT id,DNI,llicencia,cognom1||' '||cognom2||' '||nom FROM " + quotedName(table) + " ORDER BY id", {},
        [](const platform::Row& row) {
            return std::pair(row.number(0), identityOf(row.text(1), row.text(2), row.text(3)));
        });
}

}

Identity Identity::of(const Rider& rider)
{
    return identityOf(rider.DNI, rider.llicencia, rider.cognom1 + u' ' + rider.cognom2 + u' ' + rider.nom);
}

KnownRiders::KnownRiders(const Database& database, const QString& table)
{
    for (const auto& [id, rider] : identitiesOf(database, table))
        add(id, rider);
}

QList<int> KnownRiders::rowsOf(const Identity& rider) const
{
    if (!rider.DNI.isEmpty())
        return byDNI_.values(rider.DNI);
    const QList<int> rows = byLicence_.values(rider.llicencia);
    return rows.isEmpty() ? byName_.values(rider.name) : rows;
}

void KnownRiders::add(int id, const Identity& rider)
{
    if (!rider.DNI.isEmpty())
        byDNI_.insert(rider.DNI, id);
    if (!rider.llicencia.isEmpty())
        byLicence_.insert(rider.llicencia, id);
    if (!rider.name.isEmpty())
        byName_.insert(rider.name, id);
}

Merged fusionaMasters(const QString& masters, const Merge& merge, const Reached& reached)
{
    Database database(masters);
    database.number("PRAGMA cache_spill=OFF"); // windows can read the file until the commit
    platform::Transaction transaction(database);

    const QString source = quotedName(merge.source), target = quotedName(merge.target);
    const QString all = commonColumns(database, merge.source, database, merge.target).join(u',');
    const Condition admitted = merge.newRiders && Condition::rider(0);
    const QString insert = QString("INSERT INTO %1 (%2) SELECT %2 FROM %3").arg(target, all, source) + admitted.where();
    const QString update = QString("UPDATE %1 SET (%2)=(SELECT %2 FROM %3 WHERE id=?) WHERE id=?")
                               .arg(target, updatedColumns(merge.source), source);

    KnownRiders known(database, merge.target);
    const auto riders = identitiesOf(database, merge.source);
    platform::Values values = admitted.values;
    Merged merged;
    qint64 done = 0;
    for (const auto& [id, rider] : riders) {
        if (reached && !reached(done++, qint64(riders.size())))
            return {};
        if (merge.only && !merge.only->contains(id))
            continue;
        const QList<int> rows = known.rowsOf(rider);
        values.back() = id;
        if (rows.isEmpty() && transaction.run(insert, values) > 0) {
            known.add(int(transaction.lastId()), rider);
            ++merged.added;
        } else if (merge.updates) {
            for (const int row : rows)
                merged.updated += transaction.run(update, {id, row});
        }
    }

    const auto federation
        = std::ranges::find_if(federations, [&](const auto& each) { return each.table == merge.source; });
    const bool isNoted = federation != std::end(federations) && !riders.empty();
    if (isNoted && !federation->columnaData.isEmpty())
        transaction.run(
            "UPDATE comprobacion SET " + federation->columnaData + "=?", {QDate::currentDate().toString("dd/MM/yyyy")});
    transaction.commit();
    try {
        if (isNoted)
            anotaHistorial(masters, federation->historial);
    } catch (const platform::Failure& failure) {
        merged.avisos.append(failure.message()); // the riders are stored all the same
    }
    return merged;
}

int passaInscripcioAMaster(const Database& race, platform::Transaction& masters, const QString& table,
    const std::function<bool(const Rider&)>& keepsBib)
{
    static const auto columns = columnsNamed<Rider>({"copa", "dorsal", "nom", "cognom1", "cognom2", "categoria",
        "llicencia", "DNI", "codiUCI", "abrClub", "club", "publicitat", "nacio", "nTransponder", "federado",
        "competicion", "federacio", "eMail", "mobil", "caducitat", "sexe"});
    KnownRiders known(masters, table);
    int added = 0;
    for (Rider& rider : readRows<Rider>(race, tables::riders, columns, "ORDER BY id")) {
        const Identity identity = Identity::of(rider);
        if (!known.rowsOf(identity).isEmpty())
            continue;
        if (!keepsBib(rider))
            rider.dorsal = 0;
        afegeixCorredor(masters, table, rider);
        known.add(rider.id, identity);
        ++added;
    }
    return added;
}

}
