#include "riders/list/list_races.h"

namespace riders {

namespace {

/// That of its longest group, as several may ride in it.
double kmOf(const racedata::EventRace& race, const common::Race& event)
{
    const common::RegistreCursa& record = event.record();
    if (race.numCursa)
        return racedata::kmOfRace(record, event.kind(), race.number);
    double km = 0;
    for (int group = 1; group <= std::min(record.numGrups, int(record.grups.size())); ++group) {
        const auto categories = common::CategorySet::parse(record.grup(group).categories);
        const auto rides = [&](const QString& code) { return race.categories.contains(code); };
        if (std::ranges::any_of(categories.codes(), rides))
            km = std::max(km, racedata::kmOfRace(record, event.kind(), group));
    }
    return km;
}

}

QString ListRace::name(platform::Language language) const
{
    return racedata::nameOfRace(number, isGroup, language);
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
        parts.push_back({race, prefix + QString::number(race.number), kmOf(race, *event), areGroups});
    return parts;
}

}
