#include "road/sky_speed.h"

#include "common/stored_names.h"

namespace road {

using racedata::Arrivals;
using racedata::Finisher;

Arrivals::Rows heatOf(const Arrivals::Rows& list, int heat)
{
    const int first = std::min(heat * ridersOfHeat, int(list.size()));
    return {list.begin() + first, list.begin() + std::min(first + ridersOfHeat, int(list.size()))};
}

QString heatLine(const Finisher& rider)
{
    const auto figure = [](int number) { return QString::number(number).rightJustified(4).right(4); };
    const auto words = [](const QString& some) { return some.leftJustified(25, u' ', true); };
    return figure(rider.clasificacio) + ".-" + figure(rider.dorsal) + "   " + words(rider.cognom1 + u' ' + rider.nom)
        + u' ' + words(rider.publicitat) + " - " + rider.tempsTotal;
}

void storeHeat(common::Race& race, const Arrivals::Rows& riders, const std::array<int, ridersOfHeat>& places)
{
    race.store(common::Change::finishes | common::Change::places, [&](platform::Transaction& transaction) {
        for (size_t row = 0; row < riders.size(); ++row) {
            Finisher placed = *riders[row];
            placed.temps = placed.tempsTotal = QString();
            placed.centesimes = placed.centesimesTotals = 0;
            placed.puntometro = placed.arribada = placed.clasificacio = places.at(row);
            racedata::changeRow(transaction, tables::riders, *riders[row], placed);
        }
    });
}

}
