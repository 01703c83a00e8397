#pragma once
#include "challenge/lists/rider_lists.h"

/// The two team classifications of a series.
namespace challenge {

enum class TeamTable { first, second };

/// The teams that have not withdrawn and, in a series by points, have points other than 0.
TeamList classificaEquips(const Standings& standings, TeamTable table);

/// A prologue gives a series by time no first team classification.
bool hasTeamClassification(
    const common::RegistreChallenge& settings, const common::RegistreCursa& lastRace, TeamTable table);

/// The order of the teams, or the usual one of the series' kind while the settings hold none.
SortKeys<TeamStanding> teamKeys(const common::RegistreChallenge& settings);

}
