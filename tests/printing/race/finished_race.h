#pragma once
#include "printing/classification/classified_race.h"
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
/// By laps and time, ties and gaps filled in.
void rank(std::vector<racedata::Rider>& riders, const printing::ClassifiedRace& race);

/// Four riders for each that is classified.
void shareBibs(printing::ClassifiedRace& race);
void addCup(printing::ClassifiedRace& race);
void addCategories(printing::ClassifiedRace& race);
/// Mountain with 1,234 points and 1,000 €, intermediate sprints without riders, marked riders.
void addPoints(printing::ClassifiedRace& race);
void addTeams(printing::ClassifiedRace& race, int count, int rule = 1);

}
