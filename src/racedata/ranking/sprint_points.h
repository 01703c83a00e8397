#pragma once
#include "common/values/scales.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/rider.h"

namespace racedata {

/// `puntos` become what the sprints give, `Pllocs` and `Sllocs` the first and second places among them.
void awardSprints(std::vector<Rider>& riders, const Sprints& sprints, const common::PointsScale& scale);

/// `voltes` become the laps behind whoever has lost fewest.
void countFromFewest(std::vector<Rider>& riders);

}
