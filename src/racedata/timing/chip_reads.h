#pragma once
#include "common/race/race.h"
#include "racedata/rider.h"
#include "racedata/timing/starter.h"

/// The chip reads of starters and their former arrivals, in a file of the race: whoever puts a start or a bib right
/// later, or on another computer, finds everybody's finish among them.
namespace racedata {

inline const QString chipReadsFile = QStringLiteral("lecturesXip.dat");

/// Those of a starter whose arrival was changed in another window since are decided.
void readChipReads(const common::Race& race, Starters& starters);
/// Together with the arrivals that the transaction stores. Those of who has left the list wait for his return.
void storeChipReads(
    platform::Transaction& transaction, const common::Race& race, const Starters& before, const Starters& after);
/// Whether chips have been read in a time trial since the rider or his team left: his may have been among them.
struct ReadsSinceStart {
    bool canBeTakenAgain = false;
    bool areKept = false; ///< some, by a first run that is over
};
ReadsSinceStart readsSinceStartOf(const Rider& rider, const common::Race& race);
/// Those of some points, for everybody.
void removeChipReads(
    platform::Transaction& transaction, const common::Race& race, const std::vector<TimingPoint>& points);
/// In the folder of a team time trial.
void renameTeamInChipReads(const QString& folder, const QString& from, const QString& to);

}
