#pragma once
#include "common/values/scales.h"
#include "racedata/arrivals/arrivals_by_race.h"

namespace racedata {

/// The sprints of each race of an event follow its riders when it gets another number. Those of a race that is no more
/// wait behind all others, until its riders have one again. Those of the whole event stay where they are.
void renumberSprints(platform::Transaction& riders, const RacesByArrival& before, const RacesByArrival& now);

/// After a copy of the list has brought other points back: those of the riders are what the sprints give now. Says so,
/// or that only the window of the sprints can tell.
QString countSprints(platform::Transaction& riders, const common::Race& event, const common::PointsScale& scale);

}
