#include "riders/teams/team_reports.h"

#include "common/stored_names.h"
#include "printing/print_language.h"
#include "racedata/entries/team_table.h"
#include "riders/teams/team_listings.h"

namespace riders {

void refreshTeams(common::Race& race)
{
    using racedata::Team;
    race.store(
        common::Change::riders, [&](platform::Transaction& transaction) { racedata::gravaEquips(transaction, race); });
    llistatsInscripcioEquips(race,
        racedata::readRows<Team>(race.database(), tables::teams, racedata::allColumns<Team>(), "ORDER BY club"),
        printing::carregaIdiomaImpresio(race));
}

}
