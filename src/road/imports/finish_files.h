#pragma once
#include "common/race/race_kind.h"
#include "racedata/arrivals/arrivals.h"
#include "riders/exchange/import_lines.h"

#include <functional>

/// Whole finishes that were taken elsewhere, as the files of other timing programs hold them.
namespace road {

struct TakenFinish {
    riders::ImportLine line;
    int dorsal = 0;
    racedata::Finish finish;
};

struct TakenFinishes {
    std::vector<TakenFinish> finishes = {};
    std::vector<riders::ImportNote> leftOut = {}; ///< lines of another form
    bool ignoresLaps = false; ///< riders of one race have ridden different numbers of them, and it has one or none
};

/// The race that the finishes are for.
struct FinishedRace {
    common::RaceType type = common::RaceType::linea;
    std::function<int(int dorsal)> laps; ///< that are due; 0 and 1 when none are counted
    bool inBunches = false; ///< who follows within a second gets the time of the bunch; MYLAPS files ask the race type
    bool withThousandths = false; ///< of a RACE RESULT file
    std::function<int(int dorsal)> numberOf = [](int) { return 1; }; ///< of the rider's race; 0 when he is in none
    bool countsLaps = true; ///< else nobody loses any
};

/// The export of the program ORBITS, by its headings, up to a line whose first field is NT. A Failure when the headings
/// name no bib or no time.
TakenFinishes finishesOfMylaps(const riders::ImportLines& lines, const FinishedRace& race);
/// Place, bib, time and laps, in quotes; an empty line ends them, and those behind it are left out.
TakenFinishes finishesOfRaceResult(const riders::ImportLines& lines, const FinishedRace& race);
/// "235,01:02:03,456,1": bib, time, thousandths and laps behind the leader. The stopwatch writes "235,01:02:03:456",
/// the classification "235,01:02:03,1", a spreadsheet "235;01:02:03,456". Where no laps are counted "235,01:02:03,45"
/// has hundredths.
TakenFinishes finishesByDorsal(const riders::ImportLines& lines, const FinishedRace& race);

}
