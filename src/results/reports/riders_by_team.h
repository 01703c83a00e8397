#pragma once
#include "printing/classification/classified_race.h"
#include "printing/classification/team_lists.h"

namespace results {

/// Everybody who is entered in the event, as the lists of teams and their prizes take them. `races` are all of its
/// races.
printing::RidersByTeam ridersByTeam(
    const std::vector<printing::ClassifiedRace>& races, const platform::Database& database);

}
