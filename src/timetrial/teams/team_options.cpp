#include "timetrial/teams/team_options.h"

#include "timetrial/teams/team_times.h"

namespace timetrial {

TeamOptions TeamOptions::of(const common::RegistreCursa& record)
{
    const racedata::TeamTime time = racedata::teamTimeOf(record);
    return {time, time == racedata::TeamTime::withLongestDelay ? record.retardMaximCRE : 0,
        record.tempsEquipPerTres == 1, record.senseCentesimesGeneral == 1};
}

void TeamOptions::storeIn(common::RegistreCursa& record) const
{
    record.modeTempsEquipCRE = int(time);
    record.retardMaximCRE = longestDelay;
    record.tempsEquipPerTres = countsThreeTimes;
    record.senseCentesimesGeneral = withoutFractions;
}

void changeTeamOptions(Trial& trial, const TeamOptions& options)
{
    common::RegistreCursa chosen = trial.race().record();
    options.storeIn(chosen);
    // First: another computer may hold the race, and the options are chosen again.
    trial.change([&](Starters& teams, platform::Transaction& transaction) {
        countOwnTimesAgain(transaction, trial.race().record(), chosen, teams);
    });
    trial.race().changeRecord([&](common::RegistreCursa& record) { options.storeIn(record); });
}

}
