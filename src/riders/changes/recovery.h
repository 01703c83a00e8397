#pragma once
#include "riders/rider_table.h"

namespace riders {

/// What is lost when a backup replaces the riders of a race. Who was deleted and entered again since is the same rider.
struct RecoveryLosses {
    std::vector<racedata::Rider> entries; ///< whom the backup lacks
    std::vector<racedata::Rider> arrivals; ///< who had not arrived then
};
RecoveryLosses lossesWith(const RiderTable& race, const QString& backup);

}
