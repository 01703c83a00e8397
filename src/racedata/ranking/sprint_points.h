#pragma once
#include "common/values/scales.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/rider.h"

namespace racedata {

/// Adds what the sprints give to `puntos`, and the first and second places among them to `Pllocs` and `Sllocs`.
void awardSprints(std::vector<Rider>& riders, const Sprints& sprints, const common::PointsScale& scale);

}
