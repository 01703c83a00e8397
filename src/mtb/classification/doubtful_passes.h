#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

struct DoubtfulPass {
    Place place;
    int dorsal;
    int missedAt = 0; ///< the point on the course that has not seen him; 0 for any other doubt
    int missedLap = 0; ///< at whose end he may have been missed, ahead of this pass; 0 for any other doubt
};

/// Passes that may give somebody a wrong place, though only those who saw the race can tell: laps that their riders
/// cannot have ridden so fast, typed passes that are no lap while another rider lacks one just there, and the end of a
/// lap that took as long as two, where its rider lacks one: he may have been missed in between. Whoever gives up rolls
/// back over the mat, sets off late over it, or has his bib typed for another one. In a triathlon it is
/// finishes of riders who may have come home with another pass, or not at all, or those of other riders. With points on
/// the course it is riders whom one of them has missed: they rank behind all whom it has seen.
std::vector<DoubtfulPass> doubtfulPasses(const LapRace& race);

}
