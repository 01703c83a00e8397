#pragma once
#include "common/values/times.h"

namespace capture {

/// A chip has crossed a mat, as its timing system tells it.
struct ChipRead {
    QString xip; ///< what the reads table of the race keeps of the chip; nothing where the system names only bibs
    QString transponder = {}; ///< to be looked up among the riders; empty where the bib is known
    int dorsal = 0;
    std::optional<common::RaceTime> time = {}; ///< nothing when it cannot be read
    bool isTimeOfDay = true; ///< else a time of the race

    bool operator==(const ChipRead&) const = default;
};

/// The line of the course at which reads are taken. Only those of the finish are passes.
enum class CourseLine { finish, start };

/// How a chip's code becomes a bib.
enum class ChipCoding { bibAtStart, bibAtEnd, none };

}
