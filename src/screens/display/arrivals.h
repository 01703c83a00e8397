#pragma once
#include "screens/display/ranked_lists.h"

/// The panels below the lists: who has just come in, who comes next, and how he would stand now.
namespace screens {

struct ArrivedRider {
    int dorsal = 0;
    QString name;
    QString time; ///< "00:24:31"
    QString fraction;
    int place = 0; ///< 0 until he is ranked
};

struct ExpectedRider {
    int dorsal = 0;
    QString name;
    std::optional<common::RaceTime> running; ///< nothing before his start
    bool isLate = false; ///< over the leader's time
    int place = 0; ///< that he would take now; 0 without a ranked rider
};

/// The last one first. Who is not there has no name.
std::array<ArrivedRider, 2> arrivedRiders(const ShownRace& race, const RankedLists& lists);

/// `clock` is the race clock, nothing while it stands.
std::array<ExpectedRider, 2> expectedRiders(
    const ShownRace& race, const RankedLists& lists, std::optional<common::RaceTime> clock);

}
