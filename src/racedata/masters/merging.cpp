#include "racedata/masters/merging.h"

#include "platform/failure.h"
#include "platform/text/listed.h"
#include "racedata/clubs/same_club.h"
#include "racedata/copies.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/masters/differences.h"
#include "racedata/masters/licence_files.h"
#include "racedata/texts.h"

namespace racedata {

using platform::Database;
using platform::quotedName;
using platform::Transaction;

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

/// All but the rider's numbers. The national file knows no transponders, addresses or telephones.
QString updatedColumns(const QString& source)
{
    return "copa,retirat,dorsal,nom,cognom1,cognom2,categoria,abrClub,club,publicitat,clas1,clas2,clas3,clas4,"
           "federado,competicion,federacio,"
        + QString(source == "MasterTORV" ? "fecha" : "nTransponder,eMail,mobil,tarvenca");
}

/// No file of a federation has all of the columns: what it does not know stays. Where it names clubs, "NO CLUB" is a
/// rider who has left his.
QString updateStatement(const Database& database, const QString& source, const QString& target)
{
    const bool namesClubs = database.number(
        QString("SELECT EXISTS(SELECT 1 FROM %1 WHERE club NOT IN ('','%2'))").arg(quotedName(source), noClub));
    const QString unknown
        = QString("trim(s.%1)='' OR trim(s.%1)='0'") + (namesClubs ? QString() : " OR trim(s.%1)='" + noClub + u'\'');
    // A list that does not say who competes has "C" for everybody.
    const QString unknownOrUsual = unknown + " OR (s.%1='C' AND s.categoria=%2.categoria AND %2.%3<>'')";
    const QString columns = updatedColumns(source);
    QStringList values;
    for (const QString& column : columns.split(u',')) {
        const QString known = column == "abrClub" ? "publicitat" : column; // it abbreviates the sponsor
        // For a list of three, SQLite would build an index anew with every rider.
        values.append(QString("iif(" + (column == "competicion" ? unknownOrUsual : unknown) + ",%2.%3,s.%3)")
                          .arg(known, quotedName(target), column));
    }
    return QString("UPDATE %1 SET (%2)=(SELECT %3 FROM %4 AS s WHERE s.id=?) WHERE id=?")
        .arg(quotedName(target), columns, values.join(u','), quotedName(source));
}

/// What becomes of the riders of the source, in their order.
struct Plan {
    QStringList added; ///< ids
    std::vector<std::pair<int, int>> updated; ///< ids, and the rows of the target that take their data
    QSet<int> numbered; ///< those of these ids whose identity number was not known there
    QSet<int> renumbered; ///< those who had another one there
    std::vector<std::pair<int, int>> repeated; ///< ids of the same rider, who gets the data of the second one
};

Plan planOf(const Database& database, const Merge& merge)
{
    std::vector<KnownRider> holders = KnownRider::allOf(database, merge.source);
    if (merge.only)
        std::erase_if(holders, [&](const KnownRider& holder) { return !merge.only->contains(holder.id); });
    const PairedRiders pairs(holders, KnownRider::allOf(database, merge.target), PairedRiders::Lists::ofAnyRaces);

    Plan plan;
    // New rows are counted on from the last one.
    int last = database.number("SELECT max(id) FROM " + quotedName(merge.target));
    QHash<int, int> newRows, lastOf;
    for (const KnownRider& holder : holders) {
        const int who = pairs.sameRider(holder.id);
        if (merge.updates && lastOf.contains(who))
            plan.repeated.emplace_back(lastOf[who], holder.id);
        lastOf[who] = holder.id;
        QList<int> rows = pairs.allRowsOf(who);
        if (newRows.contains(who))
            rows = {newRows[who]};
        if (rows.isEmpty()) {
            newRows.insert(who, ++last);
            plan.added.append(QString::number(holder.id));
        }
        if (merge.updates)
            for (const int row : rows)
                plan.updated.emplace_back(holder.id, row);
        if (pairs.bringsNumber(holder.id))
            plan.numbered.insert(holder.id);
        if (pairs.changesNumber(holder.id))
            plan.renumbered.insert(holder.id);
    }
    return plan;
}

/// Tells how far the merge is, and whether it goes on.
struct Count {
    const platform::Reached& reached;
    qint64 whole;
    qint64 done = 0;

    /// Before so many more riders are stored.
    bool goesOn(qint64 riders) { return !platform::isGivenUp(reached, std::exchange(done, done + riders), whole); }
};

/// False when it was stopped.
bool addRiders(Transaction& transaction, const Merge& merge, const QStringList& ids, Count& count, Merged& merged)
{
    const QString columns = commonColumns(transaction, merge.source, transaction, merge.target).join(u',');
    const QString insert
        = QString("INSERT INTO %1 (%2) SELECT %2 FROM %3 WHERE id IN (SELECT value FROM json_each(?)) ORDER BY id")
              .arg(quotedName(merge.target), columns, quotedName(merge.source));
    // Many to a statement: row by row the indexes cost more with each rider.
    constexpr qsizetype together = 1000;
    for (qsizetype first = 0; first < ids.size(); first += together) {
        const QStringList some = ids.mid(first, together);
        if (!count.goesOn(some.size()))
            return false;
        merged.added += transaction.run(insert, {u'[' + some.join(u',') + u']'});
    }
    return true;
}

/// False when it was stopped.
bool updateRiders(Transaction& transaction, const Merge& merge, const Plan& plan, Count& count, Merged& merged)
{
    const QString update = updateStatement(transaction.database(), merge.source, merge.target);
    const QString number = QString("UPDATE %1 SET DNI=(SELECT DNI FROM %2 WHERE id=?) WHERE id=?")
                               .arg(quotedName(merge.target), quotedName(merge.source));
    // One that the operator has put right stays, and nobody gets that of somebody else.
    const QString otherNumber = QString("UPDATE %1 SET (DNI,copiaDNI)=(SELECT DNI,DNI FROM %2 WHERE id=?1) "
                                        "WHERE id=?2 AND DNI=copiaDNI "
                                        "AND NOT EXISTS(SELECT 1 FROM %1 WHERE DNI=(SELECT DNI FROM %2 WHERE id=?1))")
                                    .arg(quotedName(merge.target), quotedName(merge.source));
    const auto numbers = columnsNamed<Rider>({"DNI", "llicencia", "codiUCI", "nacio"});
    const auto taken = columnsNamed<Rider>({"llicencia", "codiUCI", "nacio"});
    const auto numbersOf = [&](const QString& table, int id) {
        return readRows<Rider>(transaction, table, numbers, "WHERE id=?", {id}).front();
    };
    for (const auto& [id, row] : plan.updated) {
        if (!count.goesOn(1))
            return false;
        const Rider holder = numbersOf(merge.source, id), before = numbersOf(merge.target, row);
        merged.updated += transaction.run(update, {id, row});
        Rider after = holder;
        after.id = row;
        keepKnownNumbers(after, before);
        // A list without births may say "ESP" of everybody.
        if (!before.nacio.isEmpty() && (holder.nacio.isEmpty() || yearOfBirth(holder.codiUCI).isEmpty()))
            after.nacio = before.nacio;
        changeRow(transaction, merge.target, before, after, taken);
        if (plan.numbered.contains(id))
            transaction.run(number, {id, row});
        if (plan.renumbered.contains(id) && after.DNI == holder.DNI)
            transaction.run(otherNumber, {id, row});
    }
    return true;
}

/// Only the official knows for which of his clubs somebody rides.
QStringList remarkOnClubs(const Database& database, const Merge& merge, const Plan& plan)
{
    QStringList riders;
    for (const auto& [former, last] : plan.repeated) {
        const auto before = findRider(database, merge.source, former), now = findRider(database, merge.source, last);
        if (!before->club.isEmpty() && !now->club.isEmpty() && !sameClub(before->club, now->club))
            riders.append(common::shownName(*now) + " (" + now->club + u')');
    }
    return riders.isEmpty() ? QStringList() : QStringList(text::heldByTwoClubs.with(platform::listed(riders)));
}

}

Merged fusionaMasters(const QString& masters, const Merge& merge, const platform::Reached& reached)
{
    Database database(masters);
    database.number("PRAGMA cache_spill=OFF"); // windows can read the file until the commit
    Transaction transaction(database);

    const Plan plan = planOf(database, merge);
    Count count{reached, qint64(plan.added.size() + plan.updated.size())};
    Merged merged;
    if (!addRiders(transaction, merge, plan.added, count, merged)
        || !updateRiders(transaction, merge, plan, count, merged) || platform::isGivenUp(reached))
        return {};
    merged.avisos = remarkOnClubs(database, merge, plan);

    const auto federation
        = std::ranges::find_if(federations, [&](const auto& each) { return each.table == merge.source; });
    const bool isNoted = federation != std::end(federations) && !database.isEmpty(merge.source);
    if (isNoted)
        anotaData(transaction, federation->columnaData);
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
