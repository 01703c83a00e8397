#pragma once
#include "common/race/race.h"

/// Riders are looked up in the master that is active for their race, see racedata::masterOf().
namespace setup {

/// A race can keep one that is not among these.
QStringList mastersOffered(const common::Race& race);
/// Only a change replaces the stored one: a race that has left its series finds that master again when it is back.
void desaMaster(const common::Race& race, const QString& master);

}
