#include "racedata/masters/merging.h"

#include "platform/failure.h"
#include "racedata/copies.h"
#include "racedata/masters/passed_riders.h"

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
    // Only who they are is read: a master has a hundred thousand.
    static constexpr std::array identity
        = {&Rider::DNI, &Rider::llicencia, &Rider::nom, &Rider::cognom1, &Rider::cognom2};
    const auto riders = database.read("SELECT id,DNI,llicencia,nom,cognom1,cognom2 FROM " + source + " ORDER BY id", {},
        [](const platform::Row& row) {
            return std::pair(
                row.number(0), std::array{row.text(1), row.text(2), row.text(3), row.text(4), row.text(5)});
        });
    Rider rider;
    platform::Values values = admitted.values;
    Merged merged;
    qint64 done = 0;
    for (const auto& [id, texts] : riders) {
        if (reached && !reached(done++, qint64(riders.size())))
            return {};
        if (merge.only && !merge.only->contains(id))
            continue;
        for (size_t i = 0; i < identity.size(); ++i)
            rider.*identity[i] = texts[i];
        const QList<int> rows = known.rowsOf(rider);
        values.back() = id;
        if (rows.isEmpty() && transaction.run(insert, values) > 0) {
            rider.id = int(transaction.lastId());
            known.add(rider);
            ++merged.added;
        } else if (merge.updates) {
            for (const int row : rows)
                merged.updated += transaction.run(update, {id, row});
        }
    }

    if (reached && !reached(1, 1))
        return {};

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

}
