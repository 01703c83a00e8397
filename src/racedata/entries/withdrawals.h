#pragma once
#include "common/race/race.h"
#include "racedata/rider.h"

/// In the list of a stage, `etapaRet` has the stage's own number for whoever left in it. The general puts out who had
/// left before, with the number of another stage.
namespace racedata {

/// Whoever has not started by the stage's own list stays out of it, whatever the general says.
bool hadLeftBefore(const Rider& rider, int stage);

/// The race gets the number that its folder has in the series by now: others may have come, gone or moved. Who left in
/// it and who had left before stay apart.
void takePlaceInSeries(common::Race& race);

/// Somebody has arrived in the stage or left there.
bool hasBeenRidden(const common::Race& stage);

/// Whoever had left in the stage with that number, or behind it, starts in this one after all.
void takeBackWhoHadLeft(common::Race& stage, int first);
/// The same in the standings, from which new stages take their riders. They have 0 for the stage until there is a
/// general.
void takeBackWhoHadLeft(platform::Transaction& standings, int first);

}
