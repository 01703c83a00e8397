#pragma once
#include "printing/race/classified_race.h"
#include "printing/race/team_lists.h"

namespace results {

/// Everybody who is entered in the event, as the lists of teams and their prizes take them.
printing::RidersByTeam ridersByTeam(const printing::ClassifiedRace& race, const platform::Database& database);

}
