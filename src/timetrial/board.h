#pragma once
#include "screens/table.h"
#include "timetrial/timing/timekeeper.h"

namespace timetrial {

/// What the public sees of a time trial on this computer. Every list is ranked for itself, and nothing is stored.
struct Board {
    struct List {
        QString title;
        screens::ScreenTable table;
    };
    struct Passage {
        Row starter; ///< nobody when it is empty
        std::optional<RaceTime> time; ///< of those who have arrived
        int place = 0;
        std::optional<RaceTime> start; ///< of those who are expected
    };

    QString title;
    bool hasTwoRuns = false; ///< the lists of a downhill have a column for each
    bool keepsThousandths = false;
    screens::ScreenTable general;
    std::vector<List> categories; ///< those that have somebody to show
    screens::ScreenTable firsts; ///< of the first categories; empty where they are not shown
    int classified = 0;
    int missing = 0;
    std::array<Passage, 2> arrived; ///< the last one below
    std::array<Passage, 2> expected;
    std::optional<common::ClockStart> clock;

    static Board of(const Trial& trial, const Timekeeper& timekeeper);
};

/// Which trials show it: those of the road that the display screen does not follow rider by rider.
bool hasBoard(const Trial& trial);

}
