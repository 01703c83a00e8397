#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

struct DoubtfulPass {
    Place place;
    int dorsal;
    int missedAt = 0; ///< the point on the course that has not seen him; 0 for any other doubt
    int missedLap = 0; ///< at whose end he may have been missed, ahead of this pass; 0 for any other doubt
    int lap = 0; ///< that he has ended with it, or else the race's then; 0 where each lap has its list
    Place missing = {}; ///< where he would stand if he was missed, half-way between his other passes
};

/// Passes that may give somebody a wrong place: perhaps their rider was missed before, or has ended nothing with them,
/// as his bib was typed for another, or he gave up and rolled back over the mat. His times tell, and where there are
/// points on the course, the one that he lacks. Only those who saw the race can be certain.
std::vector<DoubtfulPass> doubtfulPasses(const LapRace& race);

}
