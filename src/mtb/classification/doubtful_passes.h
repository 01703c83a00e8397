#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

struct DoubtfulPass {
    enum class Doubt {
        tooMany, ///< it may be no lap, or somebody else's
        missedInLap, ///< ahead of it its rider may have been missed once
        missedAtPoint, ///< a point on the course has not seen him
    };

    Place place;
    int dorsal;
    Doubt doubt = Doubt::tooMany;
    int at = 0; ///< the lap, or the point
    Place missing = {}; ///< where he would stand if he was missed
};

/// Passes that may give somebody a wrong place: perhaps their rider was missed before, or has ended nothing with them,
/// as his bib was typed for another, or he gave up and rolled back over the mat. His times tell, and where there are
/// points on the course, the one that he lacks. Only those who saw the race can be certain.
std::vector<DoubtfulPass> doubtfulPasses(const LapRace& race);

}
