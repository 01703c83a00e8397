#include "riders/team_reports.h"

#include "printing/print_language.h"
#include "racedata/team_listings.h"
#include "racedata/team_table.h"

namespace riders {

void refreshTeams(common::Race& race)
{
    using racedata::Team;
    race.store(
        common::Change::riders, [&](platform::Transaction& transaction) { racedata::gravaEquips(transaction, race); });
    racedata::llistatsInscripcioEquips(race,
        racedata::readRows<Team>(race.database(), "equips", racedata::allColumns<Team>(), "ORDER BY club"),
        printing::carregaIdiomaImpresio(race));
}

}
