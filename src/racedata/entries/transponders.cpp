#include "racedata/entries/transponders.h"

#include "common/values/dates.h"
#include "platform/tables/csv.h"
#include "platform/text/numbers.h"
#include "racedata/entries/tidied.h"

namespace racedata {

std::optional<QString> endOfTransponder(const QString& written)
{
    static const QStringList yes = {"true", "verdadero", "cert"}, no = {"false", "falso", "fals"};
    if (yes.contains(written, Qt::CaseInsensitive))
        return transponderWithoutEnd;
    if (no.contains(written, Qt::CaseInsensitive))
        return inactiveTransponder;
    constexpr int year2000 = 36526, year2119 = 80000;
    if (const auto day = platform::parseWhole(written); day >= year2000 && day < year2119)
        return QDate(1899, 12, 30).addDays(*day).toString("yyyy-MM-dd");
    const auto end = common::parseForeignDate(written);
    return end ? std::optional(end->toString("yyyy-MM-dd")) : std::nullopt;
}

int posaTransponder(
    platform::Transaction& transaction, const QString& table, const QString& nTransponder, const Condition& riders)
{
    const QString code = tidied(nTransponder);
    posaCamp(transaction, table, "caducitat", inactiveTransponder,
        riders && Condition{"nTransponder NOT IN ('','0',?)", {code}});
    return posaCamp(transaction, table, "nTransponder", code, riders);
}

int posaCaducitatTransponder(
    platform::Transaction& transaction, const QString& table, const QString& nTransponder, const QString& end)
{
    return posaCamp(transaction, table, "caducitat", end, Condition::equal("nTransponder", nTransponder));
}

void actualitzaValidesaTransponders(platform::Transaction& transaction, const QString& table, QDate day)
{
    const QString reference = day.toString("yyyy-MM-dd");
    const QString end = "replace(caducitat,'/','-')";
    // Only rows that have another mark are written: a master has a hundred thousand.
    const auto mark = [&](const QString& state, const Condition& riders) {
        posaCamp(transaction, table, "pasat", state, riders && Condition{"pasat<>?", {state}});
    };
    mark("N", {end + "<? OR caducitat=?", {reference, inactiveTransponder}});
    mark("S", {end + ">? AND caducitat<>? OR caducitat=?", {reference, inactiveTransponder, transponderWithoutEnd}});
}

}
