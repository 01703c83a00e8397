#pragma once
#include "common/race/race.h"
#include "racedata/laps/joint_results.h"

#include <functional>

/// The results of a lap race have two sources: its console works them out from the laps, and the finish entry enters
/// and corrects them. While a console is open, the race has what the laps say. When it is left, whoever they say
/// nothing new of has the result of the finish again; who was entered there keeps it until the laps reach his finish,
/// also when he rolls over the line again within half a lap.
namespace racedata {

/// Each time before a console stores results: what the finish has is kept until one is left, and then again.
void keepResultsOfFinish(platform::Transaction& transaction);
/// On any computer; also one that a power cut has kept from being left.
bool areResultsOfOpenConsole(const platform::Database& race);

/// Whether somebody has arrived with a result that a console did not leave him.
bool hasArrivalsOfFinish(const platform::Database& race);

/// While a console is open: the bibs of those whom the laps list otherwise than the finish will when it is left.
std::set<int> correctedAtFinish(const common::Race& event, const std::function<bool(const Rider&)>& isListed);

/// Once the race has the results of the laps, and none other: joins those of the finish with them.
Corrections joinLapsWithFinish(
    platform::Transaction& transaction, const common::Race& event, const std::vector<Rider>& finish);
/// The console is left: the same with what was kept until now.
Corrections leaveResultsToFinish(platform::Transaction& transaction, const common::Race& event);

/// Before the finish entry changes anything: while a console is open elsewhere, the race gets the results of the finish
/// again. False when it had them.
bool returnResultsToFinish(platform::Transaction& transaction, const common::Race& event);
/// Afterwards: an open console will find them so when it is left.
void noteResultsOfFinish(platform::Transaction& transaction);
/// Of these riders, who had withdrawn or arrived, the finish says nothing any more if they are on the road again: the
/// next classification has what their laps say.
void leaveToLaps(platform::Transaction& transaction, const common::Race& event, const std::set<int>& riders);
/// These riders have the results of another time again. Withdrawals and what the finish had corrected then stay; what
/// the laps said then goes, and the next classification has what they say now. Gives the number of those who have no
/// arrival until then.
int dropFormerResultsOfLaps(platform::Transaction& transaction, const common::Race& event, const std::set<int>& riders);

}
