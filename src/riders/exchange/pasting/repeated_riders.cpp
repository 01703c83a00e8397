#include "riders/exchange/pasting/repeated_riders.h"

#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/tidied.h"

#include <algorithm>
#include <ranges>

namespace riders::imports {

using racedata::KnownRider;
using racedata::Rider;

namespace {

/// With one identity number: it may be a parent's, and twins have one birth date, too. "Pep" and "Josep" are told
/// from them by their bib or licence.
bool areRelatives(const KnownRider& one, const KnownRider& other)
{
    const auto wordsOf = [](const KnownRider& rider) {
        QStringList words = rider.name.split(u' ');
        words.sort();
        return words;
    };
    const bool haveOneBib = one.dorsal > 0 && one.dorsal == other.dorsal;
    const bool haveOneLicence = racedata::isUciId(one.llicencia) && one.llicencia == other.llicencia;
    return !haveOneBib && !haveOneLicence && !racedata::areLikeFirstNames(one.firstName, other.firstName)
        && wordsOf(one) != wordsOf(other); // else only the columns were exchanged
}

}

QSet<int> listedRows(const platform::Database& database, const QString& table, const ImportLines& lines,
    const PastedRiders& riders, const LicenceHolders& holders)
{
    if (database.isEmpty(table))
        return {};
    const racedata::CategoryNames categories(database);
    QHash<int, Rider> stored;
    for (const ImportLine& line : lines) {
        Rider rider = riders.riderOf(line);
        rider.categoria = categories.codeOf(rider.categoria);
        holders.complete(rider);
        racedata::fillIn(rider.codiUCI, rider.DNI);
        stored.insert(line.number, tidied(rider)); // tables cut long names
    }
    const auto asStored = [&stored](const ImportLine& line) { return stored.value(line.number); };
    const auto pairs = pairedWith(database, table, lines, asStored, racedata::PairedRiders::Lists::ofNewcomers);
    QSet<int> listed;
    for (const ImportLine& line : lines | std::views::drop(1)) {
        const KnownRider rider(asStored(line));
        const auto isHis = [&](int id) {
            const KnownRider row(*racedata::findRider(database, table, id));
            return (rider.numCursa == 0 || row.numCursa == rider.numCursa) && !areRelatives(rider, row);
        };
        if (std::ranges::any_of(pairs.allRowsOf(line.number), isHis))
            listed.insert(line.number);
    }
    return listed;
}

QHash<int, int> repeatedRows(const ImportLines& lines, const PastedRiders& riders)
{
    QHash<QStringList, int> first;
    QHash<int, int> repeated;
    for (const ImportLine& line : lines) {
        const Rider rider = riders.riderOf(line);
        const bool hasNumber = rider.dorsal > 0 || racedata::isOwnNumber(rider.llicencia);
        const bool isSomebody = hasNumber || !(rider.cognom1.isEmpty() || racedata::isUnknown(rider));
        if (first.contains(line.fields) && isSomebody)
            repeated.insert(line.number, first[line.fields]);
        else
            first.insert(line.fields, line.number);
    }
    return repeated;
}

}
