#pragma once
#include "common/race/race.h"

namespace racedata {

/// Brings the record's numbers of riders up to date with the table: entered, classified, late and withdrawn.
void countRiders(common::Race& race);

bool anybodyHasArrived(const common::Race& race);

}
