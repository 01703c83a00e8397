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

/// No file of a federation has all of the columns: what it does not know stays.
QString updateStatement(const QString& source, const QString& target)
{
    const QString columns = updatedColumns(source);
    QStringList values;
    for (const QString& column : columns.split(u',')) {
        const QString known = column == "abrClub" ? "publicitat" : column; // it abbreviates the sponsor
        // For a list of three, SQLite would build an index anew with every rider.
        values.append(QString("iif(trim(s.%1)='' OR trim(s.%1)='0' OR trim(s.%1)='NO CLUB',%2.%3,s.%3)")
                          .arg(known, quotedName(target), column));
    }
    return QString("UPDATE %1 SET (%2)=(SELECT %3 FROM %4 AS s WHERE s.id=?) WHERE id=?")
        .arg(quotedName(target), columns, values.join(u','), quotedName(source));
}

/// What becomes of the riders of the source, in their order.
struct Plan {
    QStringList added; ///< ids
    std::vector<std::pair<int, int>> updated; ///< ids, and the rows of the target that take their data
};

Plan planOf(const Database& database, const Merge& merge)
{
    const QString source = quotedName(merge.source);
    QSet<int> admitted;
    database.each("SELECT id FROM " + source + merge.newRiders.where(), merge.newRiders.values,
        [&](const platform::Row& row) { admitted.insert(row.number(0)); });
    // New rows are counted on from the last one.
    int last = database.number("SELECT max(id) FROM " + quotedName(merge.target));

    Plan plan;
    KnownRiders known(database, merge.target);
    Rider rider;
    // Only who they are is read: a master has a hundred thousand.
    database.each("SELECT id,DNI,llicencia,nom,cognom1,cognom2 FROM " + source + " ORDER BY id", {},
        [&](const platform::Row& row) {
            const int id = row.number(0);
            if (merge.only && !merge.only->contains(id))
                return;
            for (int place = 1;
                 const auto text : {&Rider::DNI, &Rider::llicencia, &Rider::nom, &Rider::cognom1, &Rider::cognom2})
                rider.*text = row.text(place++);
            const QList<int> rows = known.rowsOf(rider);
            if (rows.isEmpty() && admitted.contains(id)) {
                plan.added.append(QString::number(id));
                rider.id = ++last;
                known.add(rider);
            } else if (merge.updates) {
                for (const int there : rows)
                    plan.updated.emplace_back(id, there);
            }
        });
    return plan;
}

}

Merged fusionaMasters(const QString& masters, const Merge& merge, const Reached& reached)
{
    Database database(masters);
    database.number("PRAGMA cache_spill=OFF"); // windows can read the file until the commit
    platform::Transaction transaction(database);

    const Plan plan = planOf(database, merge);
    const QString source = quotedName(merge.source), target = quotedName(merge.target);
    const qint64 whole = qint64(plan.added.size() + plan.updated.size());
    qint64 done = 0;
    Merged merged;

    // Many to a statement: row by row the indexes cost more with each rider.
    constexpr qsizetype together = 1000;
    const QString all = commonColumns(database, merge.source, database, merge.target).join(u',');
    const QString insert
        = QString("INSERT INTO %1 (%2) SELECT %2 FROM %3 WHERE id IN (SELECT value FROM json_each(?)) ORDER BY id")
              .arg(target, all, source);
    for (qsizetype first = 0; first < plan.added.size(); first += together) {
        if (reached && !reached(done, whole))
            return {};
        const QStringList ids = plan.added.mid(first, together);
        merged.added += transaction.run(insert, {u'[' + ids.join(u',') + u']'});
        done += ids.size();
    }

    const QString update = updateStatement(merge.source, merge.target);
    for (const auto& [id, row] : plan.updated) {
        if (reached && !reached(done++, whole))
            return {};
        merged.updated += transaction.run(update, {id, row});
    }

    if (reached && !reached(1, 1))
        return {};

    const auto federation
        = std::ranges::find_if(federations, [&](const auto& each) { return each.table == merge.source; });
    const bool isNoted = federation != std::end(federations) && !database.isEmpty(merge.source);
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
