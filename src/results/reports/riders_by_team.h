#pragma once
#include "printing/classification/classified_race.h"
#include "printing/classification/team_lists.h"

namespace results {

/// Adds what some of them have won elsewhere.
void addPrizes(std::vector<racedata::Team>& teams, const std::vector<racedata::Team>& paid);

/// Everybody who is entered in the event, as the lists of teams and their prizes take them. `races` are all of its
/// races.
printing::RidersByTeam ridersByTeam(
    const std::vector<printing::ClassifiedRace>& races, const platform::Database& database);

}
