#pragma once
#include "mtb/classification/ridden_laps.h"

#include <map>
#include <set>

namespace mtb {

/// Bibs of those who are home, or should be by now: that may change without a further pass.
struct TriathletesHome {
    struct Finish {
        common::RaceTime time;
        int leg; ///< the last of his race
        bool operator==(const Finish&) const = default;
    };
    std::set<int> home = {};
    std::set<int> lackingTaking = {};
    std::map<int, Finish> finishes = {}; ///< also former ones, until an official puts them right

    /// Whoever was home `before` does not leave the list in silence when his passes seem to be others than his finish:
    /// as long as that stands he is among those who may lack a taking.
    static TriathletesHome of(const LapRace& race, const LapsByBib& byBib, const TriathletesHome& before);
    bool operator==(const TriathletesHome&) const = default;
};

}
