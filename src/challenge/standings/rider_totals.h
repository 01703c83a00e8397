#pragma once
#include "challenge/standings/race_rows.h"

namespace challenge {

/// Gives riders one identity in all races, though not all of their numbers were known in each. To be called first.
void joinRiders(SeriesRows& rows);

/// Every rider of the races with his results, his totals and whether he is still in the standings; not ranked yet.
/// Takes the `entries` out of `rows`, and adds to its `remarks` who had to stay out. With `senseArribada` the last
/// race's passes count for all its riders, and its places for none.
std::vector<RiderStanding> calculaChallengeCorredors(
    SeriesRows& rows, const std::vector<CountedRace>& races, bool senseArribada);

/// How many of the races somebody must have taken part in; rounded down.
constexpr int racesNeeded(int percent, int races)
{
    return percent * races / 100;
}

}
