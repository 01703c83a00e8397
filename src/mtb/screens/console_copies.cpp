#include "mtb/screens/console_copies.h"

#include "common/stored_names.h"
#include "platform/numbers.h"
#include "racedata/backups.h"
#include "racedata/copies.h"

namespace mtb {

namespace {

const QString copyForScreens = "masterCRI";

/// Whole parts of an hour, of which there are 10^12.
QString hoursLine(common::RaceTime time)
{
    return platform::numberLine(double(time.thousandths() * 10'000'000 / 36));
}

}

void copiaMasterCRI(common::Race& race)
{
    platform::Transaction transaction(race.database());
    racedata::buidarTaula(transaction, copyForScreens);
    racedata::copiaInscripcioBase(race.database(), tables::riders, transaction, copyForScreens, 0);
    transaction.commit();
}

void escriuVoltesPantalla(const LapRace& race)
{
    platform::writeLines(race.race().file("nVoltesPant.vts"),
        {platform::numberLine(race.voltaActual()), platform::numberLine(race.timed().laps),
            hoursLine(race.leader().lastPass), hoursLine(race.leader().lastLap)});
}

}
