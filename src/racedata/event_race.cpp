#include "racedata/event_race.h"

#include "racedata/categories/admitted_categories.h"
#include "racedata/kind_rules.h"

#include <algorithm>

namespace racedata {

using common::CategorySet;
using common::RegistreCursa;

EventRace EventRace::of(const common::Race& event, int number)
{
    const RegistreCursa& record = event.record();
    EventRace race;
    race.number = number;
    if (rules::withFixedCategories.holdsFor(event.kind().type) && (number == 1 || number == 2))
        race.categories = CategorySet(number == 1 ? QStringList{"O-MAS", "HOMES"} : QStringList{"O-FEM", "DONES"});
    else
        race.categories = number ? CategorySet::parse(record.grup(number).categories) : categoriesProva(event);
    if (number && record.categoriesRepetides == "S")
        race.numCursa = number;
    return race;
}

QString EventRace::condition() const
{
    // Parsed codes hold no apostrophe, so they can stand in the statement.
    QString condition = categories.isEmpty() ? "1" : "categoria IN ('" + categories.codes().join("','") + "')";
    if (numCursa)
        condition += " AND numCursa=" + QString::number(*numCursa);
    return condition;
}

int racesOf(const RegistreCursa& record, common::RaceKind kind)
{
    if (rules::withSeveralRaces.holdsFor(kind.category))
        return std::clamp(record.particioProves, 0, 9);
    if (rules::withFixedCategories.holdsFor(kind.type))
        return 2;
    return record.numGrups >= 2 && record.numGrups <= 9 ? record.numGrups : 0;
}

void posaTipusCursa(RegistreCursa& record, const common::Installation& installation, int number)
{
    record.modalitat = record.grup(number).titol;
    const common::RaceType type = installation.raceType(record.modalitat);
    if (rules::rankedByTimeAtMeetings.holdsFor(type))
        record.ordreGeneral = "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;";
    else if (rules::byPoints.holdsFor(type))
        record.ordreGeneral = "voltes,[puntos] DESC,[Pllocs] DESC,[Sllocs] DESC ,arribada,IRM,dorsal;";
}

}
