#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

struct DoubtfulPass {
    Place place;
    int dorsal;
};

/// Passes that may give somebody a wrong place, though only those who saw the race can tell: laps that their riders
/// cannot have ridden so fast, and typed passes that are no lap while another rider lacks one just there. Whoever gives
/// up rolls back over the mat, sets off late over it, or has his bib typed for another one. In a triathlon it is
/// finishes of riders who may have come home with another pass, or not at all, or those of other riders.
std::vector<DoubtfulPass> doubtfulPasses(const LapRace& race);

}
