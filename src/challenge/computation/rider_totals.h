#pragma once
#include "challenge/computation/race_rows.h"

namespace challenge {

/// The merged riders with their totals and whether they are still in the standings; not ranked yet.
std::vector<RiderStanding> calculaChallengeCorredors(SeriesRows& rows, const std::vector<CountedRace>& races);

/// How many of the races somebody must have taken part in; rounded down.
constexpr int racesNeeded(int percent, int races)
{
    return percent * races / 100;
}

}
