#pragma once
#include "riders/changes/recovery_changes.h"

namespace riders {

/// Puts the table back as the backup has it. Places at passes and sprints stand as they do now, but for those of riders
/// who leave or come back, and so do results that are not `wanted`. Gives what the operator should look at.
QString recuperaCopiaSeguretat(const RiderTable& table, const QString& backup,
    racedata::CopiedResults wanted = racedata::CopiedResults::ofRoadRaces);

}
