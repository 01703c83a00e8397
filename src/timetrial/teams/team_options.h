#pragma once
#include "racedata/timing/timed_results.h"
#include "timetrial/trial.h"

namespace timetrial {

/// What of a team's time its riders take into the general.
struct TeamOptions {
    racedata::TeamTime time = {};
    int longestDelay = 0; ///< minutes; 0 unless `time` goes by it
    bool countsThreeTimes = false;
    bool withoutFractions = false;

    static TeamOptions of(const common::RegistreCursa& record);
    void storeIn(common::RegistreCursa& record) const;

    bool operator==(const TeamOptions&) const = default;
};

/// Those who were dropped get what their own times count by the new options.
void changeTeamOptions(Trial& trial, const TeamOptions& options);

}
