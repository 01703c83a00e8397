#pragma once
#include "common/race/race.h"

/// Riders are looked up in the master that is active for their race, see racedata::masterOf().
namespace setup {

/// A race can keep one that is not among these.
QStringList mastersOffered(const common::Race& race);
void desaMaster(const common::Race& race, const QString& master);

}
