#include "riders/list/listed_rider.h"

#include "common/values/names.h"

#include <algorithm>

namespace racedata {

template <>
const std::vector<ColumnOf<riders::ListedRider>>& columnsOf<riders::ListedRider>()
{
    using R = riders::ListedRider;
    static const std::vector<ColumnOf<R>> columns = {
        {"copa", &R::copa},
        {"orden", &R::orden},
        {"dorsal", &R::dorsal},
        {"nom", &R::nom},
        {"cognom1", &R::cognom1},
        {"cognom2", &R::cognom2},
        {"categoria", &R::categoria},
        {"nacio", &R::nacio},
        {"llicencia", &R::llicencia},
        {"DNI", &R::DNI},
        {"copiaDNI", &R::copiaDNI},
        {"codiUCI", &R::codiUCI},
        {"abrClub", &R::abrClub},
        {"club", &R::club},
        {"publicitat", &R::publicitat},
        {"clas1", &R::clas1},
        {"clas2", &R::clas2},
        {"clas3", &R::clas3},
        {"clas4", &R::clas4},
        {"fecha", &R::fecha},
        {"hora", &R::hora},
        {"nTransponder", &R::nTransponder},
        {"nCurtTransponder", &R::nCurtTransponder},
        {"caducitat", &R::caducitat},
        {"federado", &R::federado},
        {"competicion", &R::competicion},
        {"preinscrito", &R::preinscrito},
        {"pagat", &R::pagat},
        {"federacio", &R::federacio},
        {"eMail", &R::eMail},
        {"mobil", &R::mobil},
        {"sexe", &R::sexe},
        {"talla", &R::talla},
        {"difTemps", &R::difTemps},
        {"idOCI", &R::idOCI},
        {"codiPagament", &R::codiPagament},
        {"numCursa", &R::numCursa},
        {"puntsUCI", &R::puntsUCI},
        {"llocsUCI", &R::llocsUCI},
        {"puntsUCIM", &R::puntsUCIM},
        {"llocsUCIM", &R::llocsUCIM},
        {"puntsTORV", &R::puntsTORV},
        {"puntsVK", &R::puntsVK},
        {"tarvenca", &R::tarvenca},
    };
    return columns;
}

}

namespace riders {

namespace {

bool namesBefore(const ListedRider& one, const ListedRider& other)
{
    const int difference = one.key.compare(other.key);
    return difference != 0 ? difference < 0 : one.id < other.id;
}

/// Riders are large, so their places are sorted and each is moved once.
void sortByNames(std::vector<ListedRider>& riders)
{
    std::vector<std::pair<common::Beginning, size_t>> from;
    for (const ListedRider& rider : riders)
        from.emplace_back(common::beginningOf(rider.key), from.size());
    std::sort(from.begin(), from.end(), [&](const auto& one, const auto& other) {
        return one.first != other.first ? one.first < other.first
                                        : namesBefore(riders[one.second], riders[other.second]);
    });
    for (size_t first = 0; first < from.size(); ++first) {
        if (from[first].second == first)
            continue;
        ListedRider aside = std::move(riders[first]);
        size_t place = first;
        for (size_t next; (next = std::exchange(from[place].second, place)) != first; place = next)
            riders[place] = std::move(riders[next]);
        riders[place] = std::move(aside);
    }
}

}

ListRows readByNames(const platform::Database& database, const QString& table, const racedata::Condition& riders)
{
    // Side by side in memory and in this order, a hundred thousand are gone through several times as fast.
    const auto read = std::make_shared<std::vector<ListedRider>>();
    read->reserve(size_t(racedata::countRows(database, table, riders)));
    const auto columns = racedata::allColumns<ListedRider>();
    database.each(
        racedata::selectStatement(table, columns) + riders.where(), riders.values, [&](const platform::Row& row) {
            ListedRider& rider = read->emplace_back();
            racedata::takeRow(row, columns, rider);
            rider.key = common::nameKey(rider.cognom1 + u'\t' + rider.cognom2 + u'\t' + rider.nom + u'\t');
        });
    sortByNames(*read);
    ListRows rows;
    rows.reserve(read->size());
    for (const ListedRider& rider : *read)
        rows.emplace_back(read, &rider);
    return rows;
}

bool standsBefore(const ListRow& one, const ListRow& other)
{
    return namesBefore(*one, *other);
}

}
