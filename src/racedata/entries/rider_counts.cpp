#include "racedata/entries/rider_counts.h"

#include "common/race/race_kind.h"

namespace racedata {

void countRiders(common::Race& race)
{
    const auto count
        = [&](const QString& which) { return race.database().number("SELECT count(*) FROM master WHERE " + which); };
    const bool byTeam = common::rules::oneRowForATeam.holdsFor(race.kind());
    const int riders = count("1");
    const int arrived = count(byTeam ? "dorsal IN (SELECT dorsal FROM master WHERE retirat='')" : "retirat=''");
    const int late = count("retirat='F'");
    race.changeRecord([&](common::RegistreCursa& record) {
        record.inscrits = riders;
        record.classificats = arrived;
        record.foraControl = late;
        record.retirats = riders - arrived - late;
    });
}

bool anybodyHasArrived(const common::Race& race)
{
    return race.database().number("SELECT count(*) FROM master WHERE retirat=''") > 0;
}

}
