#include "racedata/entries/identities.h"

#include <QHash>

namespace racedata {

namespace {

const QString withoutSanction = "00:00:0000";

}

QString withoutLastLetters(const QString& DNI)
{
    constexpr int most = 5;
    QString number = DNI.trimmed().toUpper();
    for (int i = 0; i < most && !number.isEmpty() && !number.back().isDigit(); ++i) {
        number.chop(1);
        number = number.trimmed();
    }
    return number;
}

int esborra(platform::Transaction& transaction, const QString& table, const Condition& riders)
{
    return transaction.run("DELETE FROM " + platform::quotedName(table) + riders.where(), riders.values);
}

Condition noPreinscrits()
{
    return {"trim(preinscrito)=''", {}};
}

void posaSancio(
    platform::Transaction& transaction, const QString& table, const Condition& riders, std::optional<QDate> end)
{
    posaCamp(transaction, table, "hora", end ? end->toString("dd/MM/yyyy") : withoutSanction, riders);
}

void completaCodisAmbDNI(platform::Transaction& transaction, const QString& table)
{
    for (const QString column : {"codiUCI", "llicencia"})
        transaction.run(
            "UPDATE " + platform::quotedName(table) + " SET " + column + "=DNI WHERE " + column + "='' AND DNI<>''");
}

int posaDNIIgualLlicencia(platform::Transaction& transaction, const QString& table)
{
    return transaction.run("UPDATE " + platform::quotedName(table) + " SET DNI=llicencia WHERE llicencia<>''");
}

std::vector<NotFound> marcaPreinscritsFitxer(
    platform::Transaction& transaction, const QString& table, const QStringList& lines)
{
    QMultiHash<QString, int> ids;
    for (const Rider& rider : readRows<Rider>(transaction, table, columnsNamed<Rider>({"DNI"})))
        ids.insert(withoutLastLetters(rider.DNI), rider.id);

    std::vector<NotFound> missing;
    int number = 0;
    for (const QString& line : lines) {
        ++number;
        const QString DNI = withoutLastLetters(line);
        const auto found = DNI.isEmpty() ? QList<int>() : ids.values(DNI);
        for (const int id : found)
            posaCamp(transaction, table, "preinscrito", "X", Condition::rider(id));
        if (found.isEmpty() && !line.trimmed().isEmpty())
            missing.push_back({number, line.trimmed()});
    }
    return missing;
}

}
