#pragma once
#include "common/race/race_clock.h"
#include "racedata/laps/lap_files.h"

/// The passes of two computers that time the same race, side by side.
namespace mtb {

using racedata::DadesPas;
using racedata::LapPasses;

/// What is in the list there, place by place.
struct ComparedPass {
    int number = 0; ///< the place, from 1
    int dorsal = 0;
    bool differs = false; ///< here somebody else has the place, or nobody
};

/// A pass that only one computer has.
struct OneSidedPass {
    int number = 0; ///< where it stands on its computer
    int dorsal = 0;
    QString mark = {}; ///< "No Ins.", "Entrado"
};

struct PassComparison {
    std::vector<ComparedPass> passes;
    int errors = 0;
    int missingThere = 0; ///< places behind the end of the list there, which are no errors
    std::vector<OneSidedPass> onlyThere;
    std::vector<OneSidedPass> onlyHere;
};

/// Places beyond the end of the list there do not count, and the lists are not aligned again behind a difference.
PassComparison comparaPassos(const LapPasses& here, const LapPasses& there);

/// In their order, those that the others have not; an empty entry is none.
std::vector<int> bibsWithout(const std::vector<int>& bibs, const std::vector<int>& others);

/// The classifications of both, by their bibs.
struct ArrivalsCompared {
    bool equal = false; ///< the same bibs in the same order
    std::vector<int> missingHere;
    std::vector<int> missingThere;
};
ArrivalsCompared comparaDorsalsBTT(const std::vector<int>& here, const std::vector<int>& there);

/// Whose passes would go if the list there took the place of this one.
std::vector<int> bibsOnlyHere(const LapPasses& here, const LapPasses& there);

/// A pass keeps the time of the clock that took it. How far apart the hours are from which the two clocks count, to the
/// second; nothing when they are the same, or when one is stopped.
std::optional<common::RaceTime> clockDifference(
    const std::optional<common::ClockStart>& here, const std::optional<common::ClockStart>& there);

/// "7 - 12 - 30", for the operator.
QString joinedBibs(const std::vector<int>& dorsals);

/// The place of the last real pass; 0 without one. Empty places and repeated reads are none.
int lastRealPass(const LapPasses& passes);
/// How many places `there` has up to the last real pass here: up to the same occurrence of its bib, so that several
/// laps may stand in one list. 0 without any pass here; nothing when that pass is missing there.
std::optional<size_t> placesUpToLast(const LapPasses& here, const LapPasses& there);

}
