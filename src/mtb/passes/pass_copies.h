#pragma once
#include "mtb/race/lap_race.h"

/// Copies of the passes in a lap: for safety, for people to read, and for a checkpoint.
namespace mtb {

/// Of the lap that is viewed; the tag says on which occasion.
void copiaSeguretatVolta(const LapRace& race, const QString& tag);
/// Bibs and times of the lap in work, beside its file.
void escriuVoltaText(const LapRace& race);
/// Bibs and times of the lap that is viewed, in the folder of the copies, for a checkpoint to load. Returns the path.
QString copyPassedBibs(const LapRace& race);

}
