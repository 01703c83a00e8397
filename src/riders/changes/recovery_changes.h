#pragma once
#include "racedata/arrivals/results_beside_copy.h"
#include "riders/rider_table.h"

namespace riders {

/// What a backup changes when it replaces the riders of a race. Who was deleted and entered again since is the same
/// rider.
struct RecoveryChanges {
    std::vector<racedata::Rider> leaving; ///< whom the backup lacks
    std::vector<racedata::Rider> losingArrival; ///< who had not arrived then
    std::vector<racedata::Rider> losingWithdrawal; ///< who had not withdrawn then
    std::vector<racedata::Rider> finishingOtherwise; ///< who had another result then
    std::vector<racedata::Rider> startingOtherwise; ///< who had another start then, in a time trial
    std::vector<racedata::Rider> returning; ///< whose rows were deleted since
};
/// None without this backup.
RecoveryChanges changesWith(const RiderTable& race, const QString& backup,
    racedata::CopiedResults wanted = racedata::CopiedResults::ofRoadRaces);

}
