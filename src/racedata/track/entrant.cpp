#include "racedata/track/entrant.h"

#include "common/stored_names.h"
#include "platform/text/numbers.h"
#include "racedata/timing/time_text.h"

namespace racedata {

namespace {

/// The columns of the registration list stand first in the table of columns.
constexpr size_t registeredColumns = 7;

const Columns<Entrant>& storedColumns()
{
    static const Columns<Entrant> stored = [] {
        const auto all = allColumns<Entrant>();
        return Columns<Entrant>(all.begin() + registeredColumns, all.end());
    }();
    return stored;
}

}

template <>
const std::vector<ColumnOf<Entrant>>& columnsOf<Entrant>()
{
    using E = Entrant;
    // clang-format off
    static const std::vector<ColumnOf<E>> columns = {
        {"nom", &E::nom}, {"cognom1", &E::cognom1}, {"cognom2", &E::cognom2}, {"categoria", &E::categoria},
        {"publicitat", &E::publicitat}, {"codiUCI", &E::codiUCI}, {"copa", &E::copa},

        {"DNI", &E::DNI}, {"dorsal", &E::dorsal}, {"retirat", &E::retirat}, {"orden", &E::orden}, {"orden2", &E::orden2},
        {"arribada", &E::arribada}, {"exequoArr", &E::exequoArr}, {"temps", &E::temps}, {"centesimes", &E::centesimes},
        {"voltes", &E::voltes}, {"voltesG", &E::voltesG}, {"voltesP", &E::voltesP}, {"puntos", &E::puntos},
        {"puntsAdicionals", &E::puntsAdicionals},
        {"Pllocs", &E::Pllocs}, {"Sllocs", &E::Sllocs}, {"Tllocs", &E::Tllocs}, {"VictoriesVelo", &E::VictoriesVelo},
        {"noms", &E::noms}, {"DNIcorredors", &E::DNIcorredors},
        {"clasificacio", &E::clasificacio}, {"exequo", &E::exequo},
        {"puntsTotals", &E::puntsTotals}, {"puntsFondo", &E::puntsFondo},
        {"puntsVelocidad", &E::puntsVelocidad}, {"puntsCategoria", &E::puntsCategoria},
        {"puntsTotalsAd", &E::puntsTotalsAd}, {"puntsFondoAd", &E::puntsFondoAd},
        {"puntsVelocidadAd", &E::puntsVelocidadAd}, {"puntsCategoriaAd", &E::puntsCategoriaAd},
    };
    // clang-format on
    return columns;
}

std::optional<common::RaceTime> Entrant::time() const
{
    return timeOfText(temps, centesimes);
}

bool Entrant::isPlacedByRounds() const
{
    return platform::leadingNumber(VictoriesVelo) != 0;
}

std::vector<Entrant> readEntrants(const platform::Database& database, const QString& event)
{
    static const auto columns = allColumns<Entrant>();
    static const QString names = [] {
        QStringList list = {"e.id"};
        for (size_t i = 0; i < columns.size(); ++i)
            list.append((i < registeredColumns ? "m." : "e.") + QString(columns[i]->name));
        return list.join(u',');
    }();
    std::vector<Entrant> entrants;
    database.each("SELECT " + names + " FROM " + platform::quotedName(event) + " e CROSS JOIN " + tables::riders
            + " m ON m.DNI=e.DNI ORDER BY e.id,m.dorsal<>e.dorsal,m.id",
        {}, [&](const platform::Row& row) {
            // An identity number that is registered twice is still one rider.
            if (entrants.empty() || entrants.back().id != row.number(0))
                takeRow(row, columns, entrants.emplace_back());
        });
    return entrants;
}

void storeEntrants(platform::Transaction& transaction, const QString& event, const std::vector<Entrant>& before,
    const std::vector<Entrant>& after)
{
    changeRows(transaction, event, before, after, storedColumns());
}

Entrant* carrierOf(std::vector<Entrant>& entrants, int dorsal)
{
    const auto claim
        = [](const Entrant& each) { return std::pair(each.retirat != Status::withdrawn, !each.noms.isEmpty()); };
    Entrant* carrier = nullptr;
    for (Entrant& entrant : entrants)
        if (entrant.dorsal == dorsal && (!carrier || claim(entrant) > claim(*carrier)))
            carrier = &entrant;
    return carrier;
}

}
