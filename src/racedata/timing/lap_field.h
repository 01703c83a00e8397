#pragma once
#include "common/race/race.h"
#include "racedata/rider.h"

/// The console of a lap race works the riders' results out from the laps. They depend on who carried which bib then, in
/// which category, and on the laps and starts of the groups. So the race keeps a checksum of these, and a later change
/// does not pass unnoticed.
namespace racedata {

/// Once the results are stored.
void noteFieldOfLaps(const common::Race& race);

/// Whether the console has worked out results of the race.
bool isTimedByLaps(const common::Race& race);

/// False for a race that has kept no checksum.
bool hasFieldOfLapsChanged(const common::Race& race);

/// Before a console stores results itself: what the finish has is kept until it is left.
void keepResultsOfFinish(common::Race& race);
/// The riders as they were stored then; nobody while no console is open.
std::vector<Rider> resultsOfFinish(const platform::Database& race);

/// The riders as the laps alone have left them, by which corrections can be told. The console is left.
void noteResultsOfLaps(platform::Transaction& transaction);
/// Nobody unless a console was left.
std::vector<Rider> resultsOfLaps(const platform::Database& race);

/// False once the console was left on any computer, or the finish was corrected: then nothing may work the results out
/// from the laps unasked.
bool areResultsOfOpenConsole(const platform::Database& race);
void leaveResultsToFinish(platform::Transaction& transaction);

}
