#include "mtb/race/sprint_hand_over.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "racedata/ranking/sprint_file.h"

namespace mtb {

racedata::EventRace handOverToSprints(LapRace& race)
{
    const TimedRace& timed = race.timed();
    racedata::EventRace field{timed.number(), timed.categories, {}};
    if (timed.repeatedCategories && timed.isSplit() && timed.groups.size() == 1)
        field.numCursa = timed.groups.front();

    QStringList leaders;
    for (const DadesPas& pass : race.book().lap(race.voltaVista()))
        if (pass.counts() && leaders.size() < qsizetype(racedata::scoringPlaces))
            leaders << QString::number(pass.Dorsal);
    platform::writeLines(race.race().file(racedata::lapLeadersFile), leaders);
    race.changeRiders([&](platform::Transaction& transaction) {
        const racedata::Condition riders = field.condition();
        transaction.run("UPDATE " + tables::riders + " SET voltesP=voltes" + riders.where(), riders.values);
    });
    return field;
}

}
