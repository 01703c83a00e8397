#pragma once
#include "common/values/scales.h"
#include "racedata/ranking/ranking.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/track/points_rules.h"

/// From sprints and laps to points and places, in memory.
namespace sprints {

using racedata::gravaEsprints;
using racedata::lapLeadersFile;
using racedata::llegeixEsprints;
using racedata::PointsRules;
using racedata::scoringPlaces;
using racedata::Sprint;
using racedata::sprintFileOf;
using racedata::Sprints;

struct Scoring {
    common::PointsScale scale;
    PointsRules rules = {PointsRules::Laps::comeFirst}; ///< on the road laps always come first
    racedata::TiedPoints tiedPoints = racedata::TiedPoints::firstPlace;
    /// There every place counts, not only those that break ties now, as the rule may change after the last sprint; and
    /// `voltesG` are the laps that were ridden.
    bool isOnRoad = false;

    bool lapsArePoints() const { return rules.codiVoltes == PointsRules::Laps::areWorthPoints; }
};

/// The riders who are in the race, in their order, with `puntos`, `Pllocs`, `Sllocs`, ties and places worked out anew,
/// and in `voltes` the laps behind whoever has lost fewest. On the track they are less than 0 for whoever has gained
/// laps, as they are typed into the results.
/// The points of a bib that is not among them go to nobody. `puntsAdicionals` count too.
std::vector<racedata::Rider> faClasificacio(
    std::vector<racedata::Rider> riders, const Sprints& sprints, const Scoring& scoring);

}
