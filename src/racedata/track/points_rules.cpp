#include "racedata/track/points_rules.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/track/event_kinds.h"

namespace racedata {

namespace {

QString fileOf(const common::Folders& folders, const QString& event)
{
    const bool isMadison = disciplineOf(event) == Discipline::Name::madison;
    return platform::joined(folders.desempats, isMadison ? "desempates_madison.dat" : "desempates_Puntuacion.dat");
}

}

PointsRules PointsRules::llegirDesempats(const common::Folders& folders, const QString& event)
{
    PointsRules rules;
    if (!disciplineOf(event).isRiddenForPoints())
        return rules;
    const platform::Items codes(platform::readItems(fileOf(folders, event)).value_or(QStringList()));
    rules.codiVoltes = Laps(codes.number(0, int(rules.codiVoltes)));
    rules.codiDesempat = TieBreak(codes.number(1, int(rules.codiDesempat)));
    return rules;
}

void PointsRules::write(const common::Folders& folders, const QString& event) const
{
    if (disciplineOf(event).isRiddenForPoints())
        platform::writeLines(
            fileOf(folders, event), {platform::numberLine(int(codiVoltes)), platform::numberLine(int(codiDesempat))});
}

}
