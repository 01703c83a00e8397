#pragma once
#include "common/office/installation.h"
#include "racedata/clubs/saved_teams.h"
#include "riders/rider_table.h"

namespace riders {

/// Nation or federation take the place of club or sponsor, for classifications by them. The real names wait in a file
/// beside the table until they are restored, whatever else is swapped in meanwhile; a rider who got another club since
/// has that one saved by the next swap.
enum class TeamSwap { nation, federation, restore };
/// The number of riders; a Failure when there is nothing to restore.
int swapTeams(const RiderTable& table, racedata::TeamText which, TeamSwap swap, const common::Folders& folders);

}
