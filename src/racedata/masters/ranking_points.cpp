#include "racedata/masters/ranking_points.h"

#include "racedata/entries/tidied.h"

namespace racedata {

namespace {

/// The columns of a ranking; the last two are missing where there are no places.
struct RankingColumns {
    const char* points;
    const char* place;
    const char* name;
};

RankingColumns columnsOf(Ranking ranking)
{
    static constexpr std::array<RankingColumns, 4> all = {{
        {"puntsUCI", "llocsUCI", "nomUCI"},
        {"puntsUCIM", "llocsUCIM", nullptr},
        {"puntsTORV", nullptr, nullptr},
        {"puntsVK", nullptr, nullptr},
    }};
    return all.at(size_t(ranking));
}

}

int posaPunts(platform::Transaction& transaction, const QString& table, Ranking ranking, const RankedRider& standing)
{
    const RankingColumns columns = columnsOf(ranking);
    const Condition rider = Condition::equal("llicencia", standing.key) || Condition::equal("DNI", standing.key);
    if (columns.place)
        posaCamp(transaction, table, columns.place, standing.place > 0 ? standing.place : withoutPlace, rider);
    if (columns.name)
        posaCamp(transaction, table, columns.name, tidied(standing.name), rider);
    return posaCamp(transaction, table, columns.points, standing.points, rider);
}

void esborraPunts(platform::Transaction& transaction, const QString& table, Ranking ranking)
{
    const RankingColumns columns = columnsOf(ranking);
    posaCamp(transaction, table, columns.points, 0);
    if (columns.place)
        posaCamp(transaction, table, columns.place, withoutPlace);
}

void esborraLlocsUCI(platform::Transaction& transaction, const QString& table)
{
    posaCamp(transaction, table, "llocsUCI", withoutPlace);
    posaCamp(transaction, table, "llocsUCIM", withoutPlace);
}

int esborraPuntsCopaAnyCategoria(
    platform::Transaction& transaction, const QString& table, int year, const QString& category)
{
    const Condition born{"substr(codiUCI,4,4)=?", {QString::number(year)}};
    return posaCamp(transaction, table, "puntsVK", 0, Condition::equal("categoria", category) && born);
}

void posaOrdreFinal(platform::Transaction& transaction, const QString& table, int id)
{
    posaCamp(transaction, table, "orden", startsBehindAll, Condition::rider(id));
    posaCamp(transaction, table, "puntsVK", 0, Condition::rider(id));
}

}
