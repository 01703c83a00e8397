#pragma once
#include "challenge/computation/race_rows.h"
#include "challenge/lists/team_lists.h"

namespace challenge {

/// Every team of the races with its results, its totals and whether it is still in the standings; not ranked yet.
/// No result of a team is set aside.
std::vector<TeamStanding> calculaChallengeEquips(const SeriesRows& rows, TeamTable table);

/// The cup mark: for the clubs that the series lists or, without a list, for those that have had three riders with
/// the mark at the same time.
void marcaEquipsCopa(std::vector<TeamStanding>& teams, const SeriesRows& rows);

}
