#include "riders/teams/team_reports.h"

#include "racedata/clubs/team_table.h"
#include "riders/teams/team_listings.h"

namespace riders {

void refreshTeams(common::Race& race)
{
    race.store(
        common::Change::riders, [&](platform::Transaction& transaction) { racedata::gravaEquips(transaction, race); });
    llistatsInscripcioEquips(race, racedata::equipsInscrits(race));
}

}
