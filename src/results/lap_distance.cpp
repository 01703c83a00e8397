#include "results/lap_distance.h"

#include "racedata/laps/lap_setup.h"

namespace results {

void llegirCategoriesBTT(common::Race& race)
{
    if (!race.kind().circuit || !common::rules::withLapGroups.holdsFor(race.kind()))
        return;
    const common::Grup& own = race.record().grup(1);
    auto setup = racedata::readLapSetup(racedata::ownLapSetup(race));
    if (!setup && own.voltes == 0 && own.km == 0)
        setup = racedata::readLapSetup(racedata::standardLapSetup(race.installation().folders()));
    if (!setup)
        return;
    const racedata::LapGroup& first = setup->group(1);
    const double voltes = first.voltes > 0 ? first.voltes : own.voltes;
    const double km = first.km > 0 ? first.km : own.km;
    // The record holds them in single precision.
    if (float(voltes) != float(own.voltes) || float(km) != float(own.km))
        race.changeRecord([&](common::RegistreCursa& record) {
            record.grup(1).voltes = voltes;
            record.grup(1).km = km;
        });
}

}
