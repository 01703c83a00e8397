#pragma once
#include "common/values/scales.h"
#include "racedata/event_plan.h"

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
void renumberSprints(platform::Transaction& riders, const EventPlan& before, const EventPlan& now);

/// After a copy of the list has brought other points back: those of the riders are what the sprints give now, and their
/// laps behind what they have lost. Says so, or that only the window of the sprints can tell.
QString givePointsOfSprints(platform::Transaction& riders, const common::Race& event, const common::PointsScale& scale,
    const Condition& whom = {});

using SprintScale = common::PointsScale(const common::Installation&);

/// Stands around whatever may change the status of riders. Who withdraws from a race with sprints loses his points, and
/// has them again when he comes back, with the laps that he has lost; those of the others may count from somebody else.
class PointsOfWithdrawn {
public:
    explicit PointsOfWithdrawn(platform::Transaction& riders);

    /// After the change, before its commit. True when points or laps may be others now.
    bool follow(const common::Race& event, SprintScale* scale);

private:
    platform::Transaction& riders_;
    std::set<int> before_; ///< ids
};

}
