#pragma once
#include "mtb/classification/lap_pace.h"

namespace mtb {

/// A pass among those of all riders.
struct ListedPass {
    common::RaceTime time; ///< by which it has its place among the others
    std::optional<common::RaceTime> seen; ///< as `seenAt` says
    int list; ///< in which it stands
    const DadesPas* pass;
    bool isPutRight = false; ///< typed late or into another lap, and given the time at which the rider came
    int inWork = list; ///< the one that was in work when he came
};

/// The passes of all lists as the riders came: that tells who was behind the winner, whatever list an official has put
/// a missing pass into. Each bib keeps the order of its lists, unless the time of a pass was put right. Where one was
/// typed wrong the marks tell, and without these the passes around it. Where no times are taken all keep their order.
std::vector<ListedPass> passesInOrder(const RaceSoFar& race, const LapPace& pace);

}
