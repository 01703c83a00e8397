#pragma once
#include "common/race.h"
#include "racedata/timing/starter.h"

/// The teams of a team time trial. Their table follows the registration list; their bibs, orders and times outlive it
/// in "ravodEquips.dat".
namespace timetrial {

/// A row for each club, with what the file knows of it.
void preparaTaulaEquips(common::Race& race);

/// Those of the start order.
void desaEquipsRavod(const common::Race& race, const racedata::Starters& teams);

}
