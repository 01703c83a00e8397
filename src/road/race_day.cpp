#include "road/race_day.h"

namespace road {

namespace {

constexpr auto orderByTime = "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;";
constexpr auto orderByPoints = "voltes,[puntos] DESC,[Pllocs] DESC,[Sllocs] DESC ,arribada,IRM,dorsal;";

/// At a meeting of schools each race has a type of its own, which stands where other events
/// keep the titles of their groups.
void takeOwnType(common::RegistreCursa& record, int number, const common::Installation& installation)
{
    record.modalitat = record.grup(number).titol;
    const common::RaceType type = installation.raceType(record.modalitat);
    if (common::rules::byPoints.holdsFor(type))
        record.ordreGeneral = orderByPoints;
    else if (common::rules::rankedByTimeAtMeetings.holdsFor(type))
        record.ordreGeneral = orderByTime;
}

}

std::vector<RaceOfTheDay> racesOfTheDay(const common::RegistreCursa& record, const common::Installation& installation)
{
    const common::RaceCategory category = installation.raceCategory(record.categoriaCursa);
    const bool meeting = common::rules::withSeveralRaces.holdsFor(category);
    const int count = std::min(record.numGrups, int(record.grups.size()));
    std::vector<RaceOfTheDay> races;
    for (int number = count > 0 ? 1 : 0; number <= std::max(count, 0); ++number) {
        RaceOfTheDay race;
        race.number = number;
        race.record = record;
        if (meeting)
            takeOwnType(race.record, std::max(number, 1), installation);
        race.kind = {installation.raceType(race.record.modalitat), category, record.tipusEscenari == "Circuito"};
        const bool whole = number == 0 && !meeting;
        race.field.categories
            = common::CategorySet::parse(whole ? record.categoriesProva : record.grup(std::max(number, 1)).categories);
        race.field.race = record.categoriesRepetides == "S" ? std::max(number, 1) : 0;
        race.field.competicio = record.competicio;
        races.push_back(race);
    }
    return races;
}

}
