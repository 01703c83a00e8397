#pragma once
#include "common/race/race.h"
#include "racedata/laps/lap_files.h"

#include <map>

/// The console of a lap race works the riders' results out from the laps. They depend on who carried which bib then, in
/// which category and with which own start, and on the laps and starts of the groups. So the race keeps a checksum of
/// these, and a later change does not pass unnoticed.
namespace racedata {

/// By the laps that were set: the most that anybody has ridden, where those are more.
using LapsRiddenOn = std::map<int, int>;

/// Once the results are stored.
void noteFieldOfLaps(const common::Race& race, const LapsRiddenOn& riddenOn);

/// Whether the console has worked out results of the race.
bool isTimedByLaps(const common::Race& race);

/// False for a race that has kept no checksum.
bool hasFieldOfLapsChanged(const common::Race& race);
/// For whoever knows already who has passed.
bool hasFieldOfLapsChanged(const common::Race& race, const PassedInLaps& passed);

/// The results are to be worked out again for another reason: from now on the field counts as changed.
void forgetFieldOfLaps(platform::Transaction& transaction, const common::Race& race);

/// As the console has noted them.
LapsRiddenOn lapsRiddenOn(const common::Race& race);

}
