#include "mtb/screens/console_copies.h"

#include "common/stored_names.h"
#include "platform/text/numbers.h"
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
    const QString columns
        = racedata::commonColumns(transaction, tables::riders, transaction, copyForScreens).join(u',');
    racedata::buidarTaula(transaction, copyForScreens);
    transaction.run(QString("INSERT INTO %1 (%3) SELECT %3 FROM %2").arg(copyForScreens, tables::riders, columns));
    transaction.commit();
}

void escriuVoltesPantalla(const LapRace& race)
{
    const QStringList lines = {platform::numberLine(race.voltaActual()), platform::numberLine(race.timed().laps),
        hoursLine(race.leader().lastPass), hoursLine(race.leader().lastLap)};
    platform::writeRenewable(race.race().file("nVoltesPant.vts"), platform::bytesOf(lines));
}

}
