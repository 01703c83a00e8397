#include "racedata/copies.h"

#include "common/stored_names.h"
#include "common/values/times.h"
#include "racedata/rider.h"

namespace racedata {

using platform::Database;
using platform::quotedName;
using platform::Transaction;

namespace {

const QStringList person = {"retirat", "copa", "dorsal", "nom", "cognom1", "cognom2", "categoria", "nacio", "llicencia",
    "DNI", "codiUCI", "club", "abrClub", "publicitat"};

const QStringList entry = person
    + QStringList{"clas1", "clas2", "clas3", "clas4", "fecha", "nTransponder", "nCurtTransponder", "federado",
        "competicion", "preinscrito", "federacio", "eMail", "mobil", "caducitat", "sexe", "talla", "pagat", "puntsUCI",
        "puntsUCIM", "puntsTORV", "puntsVK", "numCursa", "idOCI", "codiPagament"};

const QStringList startData = {"difTemps", "orden", "tempsSortida"};

const QStringList results = person
    + QStringList{"orden", "exequo", "clasificacio", "ClasCat", "arribada", "clas1", "clas2", "clas3", "clas4",
        "voltes", "temps", "tempsTotal", "bonifTemps", "diferencia", "Unitats", "centesimes", "centesimesTotals",
        "puntometro", "tempsSortida", "tempsArribada", "tempsSortida2", "tempsArribada2", "temps2", "centesimes2",
        "nVoltes", "noms", "serie1", "serie2", "millorserie", "puntos", "Pllocs", "numCursa"};

const QStringList standings = {"retirat", "exequo", "copa", "clasificacio", "dorsal", "nom", "cognom1", "cognom2",
    "categoria", "DNI", "club", "publicitat", "abrClub", "tempsTotal", "centesimesTotals", "puntometro"};

/// The time at a timing point, "hh:mm:ss:mmm", in place of the one at the finish.
void takeTimeAt(Rider& rider, const QString& total)
{
    constexpr int seconds = 8, fraction = 9;
    rider.temps = rider.tempsTotal = total.left(seconds);
    rider.centesimes = rider.centesimesTotals = total.mid(fraction, 3).toInt();
}

}

QStringList commonColumns(
    const Database& source, const QString& sourceTable, const Database& target, const QString& targetTable)
{
    const QStringList there = target.columns(targetTable);
    QStringList both;
    for (const QString& column : source.columns(sourceTable))
        if (column.compare("id", Qt::CaseInsensitive) != 0 && there.contains(column, Qt::CaseInsensitive))
            both.append(quotedName(column));
    return both;
}

void copiaCategories(const Database& source, Transaction& target)
{
    target.run("DELETE FROM " + tables::categories);
    const QStringList columns = commonColumns(source, tables::categories, target, tables::categories);
    const QString insert = platform::insertStatement(tables::categories, columns);
    for (const platform::Values& values :
        source.read("SELECT " + columns.join(u',') + " FROM " + tables::categories + " ORDER BY id", {},
            [&](const platform::Row& row) {
                platform::Values category;
                for (int column = 0; column < int(columns.size()); ++column)
                    category.push_back(row.text(column)); // a column of numbers turns it back into one
                return category;
            }))
        target.run(insert, values);
}

const QStringList& entryNames()
{
    return entry;
}

const QStringList& startNames()
{
    return startData;
}

int copiaCorredorsBase(
    const Database& source, const QString& sourceTable, Transaction& target, const QString& targetTable, Starts starts)
{
    QStringList names = entry;
    if (starts == Starts::copied)
        names += startData;
    else if (commonColumns(source, sourceTable, target, targetTable).contains(quotedName("etapaRet")))
        names << "etapaRet";
    const auto columns = columnsNamed<Rider>(names);
    auto riders = readRows<Rider>(source, sourceTable, columns, "ORDER BY id");
    for (Rider& rider : riders)
        addRow(target, targetTable, rider, columns);
    return int(riders.size());
}

int copiaInscripcioBase(const Database& source, const QString& sourceTable, Transaction& target,
    const QString& targetTable, int point, const std::function<bool(Rider&)>& takes)
{
    static constexpr std::array totals
        = {&Rider::totalInter1, &Rider::totalInter2, &Rider::totalInter3, &Rider::totalInter4};
    const QStringList read = results + QStringList{"totalInter1", "totalInter2", "totalInter3", "totalInter4"};
    const auto written = columnsNamed<Rider>(results);
    int copied = 0;
    for (Rider& rider : readRows<Rider>(source, sourceTable, columnsNamed<Rider>(read), "ORDER BY id")) {
        if (takes && !takes(rider))
            continue;
        rider.arribada = rider.clasificacio; // screens take it for the place
        if (point >= 1 && point <= int(totals.size()))
            takeTimeAt(rider, rider.*totals[size_t(point - 1)]);
        addRow(target, targetTable, rider, written);
        ++copied;
    }
    return copied;
}

Columns<Rider> standingsColumns()
{
    return columnsNamed<Rider>(standings);
}

}
