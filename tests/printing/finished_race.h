#pragma once
#include "printing/classified_race.h"
#include "support/office.h"

namespace test {

/// What the riders of the small races did: made anew for each test, the same every time.
struct Finish {
    common::RaceType type = common::RaceType::linea;
    common::RaceCategory category = common::RaceCategory::elitesSub23;
    int riders = 8;
    int race = 0;
    QString language = "castella";
};

/// A race with ties, a lapped rider, one outside the time limit, withdrawn ones, and names that
/// hold all that names can hold.
printing::ClassifiedRace finishedRace(const common::Installation& installation, const Finish& finish = {});

}
