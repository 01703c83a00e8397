#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

/// The passes of all laps at one moment, in which bibs are followed from lap to lap, each in a colour of its own.
class LapChart {
public:
    static constexpr int colours = 5;

    struct Cell {
        int dorsal;
        QString text; ///< "57 ", "57N", "57E", "----"
        bool isMarked; ///< nobody's lap as it stands
        std::optional<int> colour = {}; ///< of the search that found it, from 0
    };
    struct Lap {
        std::vector<Cell> cells;
        QString found = {}; ///< what the last search has to say
    };

    explicit LapChart(const LapRace& race);

    const std::vector<Lap>& laps() const { return laps_; }

    /// The bib that the text begins with gets the next colour; those sought before keep theirs.
    void vuscar(const QString& sought);
    void repintar();

private:
    std::vector<Lap> laps_;
    int colour_ = 0;
};

}
