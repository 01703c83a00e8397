#include "riders/list/list_races.h"

namespace riders {

QString ListRace::name() const
{
    return racedata::nameOfRace(number, isGroup);
}

bool ListRace::lists(const ListedRider& rider) const
{
    const bool isWhole = number == 0;
    return isWhole || (categories.contains(rider.categoria) && rider.numCursa == numCursa.value_or(rider.numCursa));
}

std::vector<ListRace> listRaces(const common::Race* event, const common::CategorySet& whole)
{
    std::vector<ListRace> parts = {{{0, whole, {}}, "T"}};
    if (!event)
        return parts;
    using By = racedata::RacesToRegister::By;
    const auto [by, races] = racedata::racesToRegister(*event, whole);
    const QString prefix = by == By::number ? "T" : by == By::starts ? "C" : "";
    // Groups that ride as several races are joined here too.
    const bool areGroups = racedata::racesAreGroups(event->record(), event->kind())
        && (by == By::number || event->record().particioProves < 2);
    for (const racedata::EventRace& race : races)
        parts.push_back({race, prefix + QString::number(race.number),
            racedata::kmOfRace(event->record(), event->kind(), race.number), areGroups});
    return parts;
}

}
