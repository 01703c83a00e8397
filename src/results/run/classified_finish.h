#pragma once
#include "common/race/race.h"

/// A series adds up the places and points that its races have stored. Each race keeps a checksum of what its finish
/// gave, and of its scoring, so that the operator is told as long as a later change that moves somebody has not been
/// classified. Of its teams the stored results are compared with those that they would get now.
namespace results {

/// Once the places are stored. A race by itself keeps nothing, nor does one in which nobody has arrived yet.
void noteClassifiedFinish(const common::Race& race);

/// Races in a series only.
bool wasClassified(const QString& raceFolder);

/// Its number in the series at that time, which files of the series carry; 0 when it kept none.
int numberWhenClassified(const QString& raceFolder);

/// False for a race that has kept no checksum.
bool hasChangedSinceClassified(const common::Race& race);

}
