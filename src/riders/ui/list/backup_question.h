#pragma once
#include "common/ui/loss_question.h"
#include "racedata/arrivals/results_beside_copy.h"
#include "riders/rider_table.h"

namespace riders {

/// Before a backup replaces the table: names whom it lacks, and who would lose his finish.
common::LossQuestion questionToRestore(const RiderTable& table, const QString& backup, const platform::Text& warning,
    racedata::CopiedResults wanted = racedata::CopiedResults::ofRoadRaces);

}
