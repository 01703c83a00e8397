#include "timetrial/team_options.h"

#include "road/teams/team_arrival.h"

namespace timetrial {

void changeTeamOptions(Trial& trial, const std::function<void(common::RegistreCursa&)>& choose)
{
    common::RegistreCursa chosen = trial.race().record();
    choose(chosen);
    // First: another computer may hold the race, and the options are chosen again.
    trial.change([&](Starters& teams, platform::Transaction& transaction) {
        road::countOwnTimesAgain(transaction, trial.race().record(), chosen, teams);
    });
    trial.race().changeRecord(choose);
}

}
