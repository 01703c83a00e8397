#include "road/sky_speed.h"

#include "common/stored_names.h"
#include "results/run/classification_run.h"

#include <algorithm>
#include <map>

namespace road {

using racedata::Arrivals;
using racedata::Finisher;

Arrivals::Rows ridersForHeats(const ArrivalBook& book)
{
    Arrivals::Rows riders = book.arrived();
    if (riders.empty())
        return riders;
    riders = book.raceOf(*riders.front()).arrived();
    if (std::ranges::any_of(riders, [](const auto& rider) { return rider->temps.isEmpty(); }))
        return riders;
    std::map<int, std::pair<bool, int>> places; // who is not classified comes last
    for (const racedata::Rider& rider : results::ClassificationRun(book.race()).asItStands(book.race().database()))
        places[rider.id] = {rider.clasificacio == 0, rider.clasificacio};
    std::ranges::stable_sort(riders, {}, [&](const auto& rider) { return places[rider->id]; });
    return riders;
}

Arrivals::Rows heatOf(const Arrivals::Rows& riders, int heat)
{
    const int first = std::min(heat * ridersOfHeat, int(riders.size()));
    return {riders.begin() + first, riders.begin() + std::min(first + ridersOfHeat, int(riders.size()))};
}

QString heatLine(const Finisher& rider)
{
    const auto figure = [](int number) { return QString::number(number).rightJustified(4).right(4); };
    const auto words = [](const QString& some) { return some.leftJustified(25, u' ', true); };
    return figure(rider.clasificacio) + ".-" + figure(rider.dorsal) + "   " + words(rider.cognom1 + u' ' + rider.nom)
        + u' ' + words(rider.publicitat) + " - " + rider.tempsTotal;
}

QStringList timedInHeat(const Arrivals::Rows& riders, int heat)
{
    QStringList bibs;
    for (const auto& rider : heatOf(riders, heat))
        if (!rider->temps.isEmpty())
            bibs.append(QString::number(rider->dorsal));
    return bibs;
}

QStringList sharingPlaces(const Arrivals::Rows& riders, int heat, const std::array<int, ridersOfHeat>& places)
{
    std::map<int, QStringList> bibsAt;
    for (size_t row = 0; const auto& rider : heatOf(riders, heat))
        bibsAt[places.at(row++)].append(QString::number(rider->dorsal));
    QStringList sharing;
    for (const auto& [place, bibs] : bibsAt)
        if (bibs.size() > 1)
            sharing += bibs;
    return sharing;
}

void storeHeat(common::Race& race, const Arrivals::Rows& riders, int heat, const std::array<int, ridersOfHeat>& places)
{
    race.store(common::Change::finishes | common::Change::places, [&](platform::Transaction& transaction) {
        for (int row = 0; row < int(riders.size()); ++row) {
            Finisher placed = *riders[size_t(row)];
            placed.arribada = row + 1;
            if (row / ridersOfHeat == heat) {
                // Without his arrival the timing cannot work his time out again.
                placed.temps = placed.tempsTotal = placed.tempsArribada = QString();
                placed.centesimes = placed.centesimesTotals = 0;
                placed.puntometro = placed.arribada = placed.clasificacio = places.at(size_t(row % ridersOfHeat));
            }
            racedata::changeRow(transaction, tables::riders, *riders[size_t(row)], placed);
        }
    });
}

}
