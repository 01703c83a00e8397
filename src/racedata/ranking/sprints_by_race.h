#pragma once
#include "common/values/scales.h"
#include "racedata/arrivals/arrivals_by_race.h"

#include <map>
#include <set>

namespace racedata {

/// Who has a place in the sprints of an event, by the race under whose number they are stored.
using PlacedBibs = std::map<int, std::set<int>>;
/// An event that was divided otherwise may have sprints behind those of its `races`.
PlacedBibs placedInSprints(const QString& folder, int races);

/// The sprints of the whole event are stored as those of race 1. They are that race's alone once another one has some.
bool eachRaceHasSprints(const PlacedBibs& placed);

/// The sprints of each race of an event follow its riders when it gets another number. Those of a race that is no more
/// wait behind all others, until its riders have one again. Those of the whole event stay where they are.
void renumberSprints(platform::Transaction& riders, const RacesByArrival& before, const RacesByArrival& now);

/// After a copy of the list has brought other points back: those of the riders are what the sprints give now. Says so,
/// or that only the window of the sprints can tell.
QString givePointsOfSprints(platform::Transaction& riders, const common::Race& event, const common::PointsScale& scale);

}
