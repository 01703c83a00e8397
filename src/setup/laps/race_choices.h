#pragma once
#include "racedata/laps/lap_setup.h"

/// In which races of a split event each group of a lap race may ride.
namespace setup {

struct RaceChoice {
    int first = 0;
    int last = 0;
    int usual = 0; ///< 0 where the event has more races than groups

    bool offers(int race) const { return race >= first && race <= last; }
};

/// Groups count from 1.
RaceChoice raceChoiceOf(const racedata::LapSetup& setup, int group);

/// "1ª (1-3), 2ª (2-7)": which groups each race may have.
QString groupsOpenToRaces(const racedata::LapSetup& setup);

/// Another number of races: every group gets its usual one, whatever was chosen before.
void activaOpcionsCursa(racedata::LapSetup& setup, int races);

}
