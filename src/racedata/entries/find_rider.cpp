#include "racedata/entries/find_rider.h"

#include "platform/text/numbers.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/tidied.h"

namespace racedata {

using platform::Database;

namespace {

/// Nothing for a text that finds nobody.
std::optional<Condition> keyCondition(Field key, const QString& text)
{
    if (key == Field::dorsal) {
        const auto bib = platform::parseWhole(text);
        return bib && *bib > 0 ? std::optional(Condition{"dorsal=?", {*bib}}) : std::nullopt;
    }
    const QString sought = tidied(text).trimmed();
    return sought.isEmpty() ? std::nullopt : std::optional(Condition{columnOf(key) + "=?", {sought}});
}

}

QString columnOf(Field field)
{
    static const std::array names = {"dorsal", "llicencia", "DNI", "codiUCI", "nTransponder", "club", "hora"};
    return names.at(size_t(field));
}

std::optional<Rider> findRider(const Database& database, const QString& table, const Condition& who)
{
    auto found = readRows<Rider>(database, table, entryColumns(), who.where() + " ORDER BY id LIMIT 1", who.values);
    if (found.empty())
        return {};
    return std::move(found.front());
}

std::optional<Rider> findRider(const Database& database, const QString& table, Field key, const QString& text)
{
    const auto sought = keyCondition(key, text);
    return sought ? findRider(database, table, *sought) : std::nullopt;
}

std::optional<Rider> findRider(const Database& database, const QString& table, int id)
{
    return findRider(database, table, Condition::rider(id));
}

std::optional<Rider> findByOtherWriting(
    const Database& database, const QString& table, const QString& DNI, const common::CategorySet& categories)
{
    return findRider(database, table,
        Condition::riders(ridersByIdentity(database, table, DNI)) && Condition::categories(categories));
}

std::vector<Rider> ridersWithBib(const Database& database, const QString& table, int dorsal)
{
    if (dorsal <= 0)
        return {};
    return readRows<Rider>(database, table, entryColumns(), "WHERE dorsal=? ORDER BY copa,id", {dorsal});
}

Condition rowsOf(const Rider& rider)
{
    return Condition::rider(rider.id)
        || (Condition::equal("llicencia", rider.llicencia)
            && Condition{"nom=? AND cognom1=? AND cognom2=?", {rider.nom, rider.cognom1, rider.cognom2}});
}

std::optional<Rider> buscaCorredorInscripcio(
    const Database& database, const QString& table, const QString& typed, const common::CategorySet& categories)
{
    constexpr int aboveBibs = 10000;
    const auto number = platform::parseWhole(typed);
    for (const Field key : {Field::dorsal, Field::llicencia, Field::DNI, Field::codiUCI, Field::nTransponder}) {
        if (key == Field::dorsal && (!number || *number >= aboveBibs))
            continue;
        const auto sought = keyCondition(key, typed);
        if (!sought)
            continue;
        const Condition who = *sought && Condition::categories(categories);
        if (key == Field::codiUCI && countRows(database, table, who) > 1)
            return {};
        if (auto found = findRider(database, table, who))
            return found->llicencia.trimmed().isEmpty() ? std::nullopt : found;
    }
    auto found = findByOtherWriting(database, table, typed, categories);
    return found && found->llicencia.trimmed().isEmpty() ? std::nullopt : found;
}

}
