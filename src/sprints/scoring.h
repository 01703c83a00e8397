#pragma once
#include "common/scales.h"
#include "racedata/ranking/ranking.h"
#include "sprints/sprint_file.h"

/// From sprints and laps to points and places, in memory.
namespace sprints {

/// The numbers are those that the settings of a track event hold.
enum class LapRule {
    distance = 1, ///< who has lost fewer laps is ahead, whatever his points; also on the road
    twentyPoints = 2, ///< a lap gained or lost is worth 20 points, and points decide
};

struct Scoring {
    common::PointsScale scale;
    LapRule laps = LapRule::distance;
    int opcioDesempat = 1; ///< level on points: 2 counts the sprints won, 3 also the second places
    racedata::TiedPoints tiedPoints = racedata::TiedPoints::firstPlace;
};

/// The riders who are in the race, in their order, with `puntos`, `Pllocs`, `Sllocs`, ties and places worked out anew.
/// The points of a bib that is not among them go to nobody.
std::vector<racedata::Rider> faClasificacio(
    std::vector<racedata::Rider> riders, const Sprints& sprints, const Scoring& scoring);

}
