#pragma once
#include "common/race/race.h"

/// A series adds up the places, times and points that its races have stored. The operator is told as long as a race's
/// classification, made again, would give its riders or teams others.
namespace results {

/// Once the places are stored. A race by itself keeps nothing, nor does one in which nobody has arrived yet.
void noteClassifiedFinish(const common::Race& race);

/// Its number in the series at that time, which files of the series carry; 0 when it kept none.
int numberWhenClassified(const QString& raceFolder);

/// False for a race that was never classified.
bool hasChangedSinceClassified(const common::Race& race);

}
