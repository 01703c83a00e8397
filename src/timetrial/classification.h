#pragma once
#include "timetrial/trial.h"

namespace timetrial {

/// Which classification is looked at.
struct View {
    bool general = false; ///< of the two runs of a downhill, in place of the run in work
    int set = -1; ///< one of the trial's category sets; -1 everybody
    std::optional<int> race = {}; ///< in place of the one in work
    platform::Language language = platform::language(); ///< of its title

    bool operator==(const View&) const = default;
};

struct Classified : Place {
    Row starter;
    bool isLate = false; ///< outside the time limit, which nobody has stored yet
};

struct Classification {
    QString title;
    racedata::TimingPoint at; ///< whose times it shows; a category set is always ranked at the finish
    bool general = false;
    bool ofSet = false; ///< which is of one race, and named after it where others share its categories
    std::vector<Classified> rows; ///< one race behind the other
    bool hasLimit = false;
};

Classification calculaClasificacio(const Trial& trial, View view = {});

/// Names those who have a time at the point in work and ride in none of the races, so that no classification has them.
/// Empty when there is nobody.
QString remarkOnLeftOut(const Trial& trial);

}
