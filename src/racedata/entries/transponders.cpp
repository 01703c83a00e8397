#include "racedata/entries/transponders.h"

#include "common/race/race_folder.h"
#include "platform/tables/csv.h"
#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"

namespace racedata {

std::optional<QString> endOfTransponder(const QString& written)
{
    if (written.compare("true", Qt::CaseInsensitive) == 0)
        return transponderWithoutEnd;
    if (written.compare("false", Qt::CaseInsensitive) == 0)
        return inactiveTransponder;
    constexpr int year2000 = 36526, year2119 = 80000;
    if (const auto day = platform::parseWhole(written); day >= year2000 && day < year2119)
        return QDate(1899, 12, 30).addDays(*day).toString("yyyy-MM-dd");
    const auto end = common::parseForeignDate(written);
    return end ? std::optional(end->toString("yyyy-MM-dd")) : std::nullopt;
}

TransponderList transponderList(const QStringList& lines, QChar separator, TransponderKey key)
{
    TransponderList list;
    for (const QString& line : lines) {
        const QStringList items = platform::csvFields(line, separator);
        const auto number = platform::parseWhole(items.value(2));
        const bool hasKey = key == TransponderKey::dorsal ? platform::parseWhole(items[0]) > 0 : !items[0].isEmpty();
        const bool understood = items.size() >= 3 && hasKey && !items[1].isEmpty() && (number || items[2].isEmpty());
        if (understood)
            list.lines.push_back({items[0], items[1], number.value_or(0)});
        else if (!line.trimmed().isEmpty())
            ++list.notUnderstood;
    }
    return list;
}

int posaTransponder(
    platform::Transaction& transaction, const QString& table, const QString& nTransponder, const Condition& riders)
{
    const QString code = tidied(nTransponder);
    posaCamp(transaction, table, "caducitat", inactiveTransponder,
        riders && Condition{"nTransponder NOT IN ('','0',?)", {code}});
    return posaCamp(transaction, table, "nTransponder", code, riders);
}

int assignaTransponders(platform::Transaction& transaction, const QString& table,
    const std::vector<TransponderLine>& lines, TransponderKey key, const common::CategorySet& categories)
{
    int changed = 0;
    for (const TransponderLine& line : lines) {
        Condition whose = Condition::equal("DNI", line.key);
        if (key == TransponderKey::dorsal) {
            const int bib = platform::parseWhole(line.key).value_or(0);
            if (bib == 0)
                continue; // a heading
            whose = {"dorsal=?", {bib}};
        }
        const Condition riders = Condition::categories(categories) && whose;
        changed += posaTransponder(transaction, table, line.nTransponder, riders);
        posaCamp(transaction, table, "nCurtTransponder", line.nCurtTransponder, riders);
    }
    return changed;
}

int importaTranspondersActius(platform::Transaction& transaction, const QString& table, const QStringList& lines)
{
    int notUnderstood = 0;
    for (const QString& line : lines) {
        const QStringList items = platform::csvFields(line);
        const auto end = endOfTransponder(items.value(1));
        if (end && !items[0].isEmpty())
            posaCamp(transaction, table, "caducitat", *end, Condition::equal("nTransponder", items[0]));
        else if (!line.trimmed().isEmpty())
            ++notUnderstood;
    }
    return notUnderstood;
}

int posaCaducitatTransponder(
    platform::Transaction& transaction, const QString& table, const QString& nTransponder, QDate end)
{
    return posaCamp(
        transaction, table, "caducitat", end.toString("yyyy-MM-dd"), Condition::equal("nTransponder", nTransponder));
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
