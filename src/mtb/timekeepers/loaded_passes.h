#pragma once
#include "mtb/timekeepers/other_clock.h"

#include <set>

/// Passes from text files of other timekeepers and checkpoints.
namespace mtb {

struct PassesTaken {
    int count = 0;
    std::set<int> absent = {}; ///< bibs among them that nobody has in this race, though perhaps in another of the event
    std::set<int> ofOtherLaps = {}; ///< bibs among them that were missed in another lap than the one that is viewed
    /// By which their times were put right, as the file is of another clock. Nothing where too few riders tell how
    /// that one goes: then none is taken.
    std::optional<common::RaceTime> clockGap = common::RaceTime();
    Unconfirmed unconfirmed = {}; ///< then a line by which the official can judge
    int skipped = 0; ///< lines whose passes the race had
    int lapBegun = 0; ///< by riders who were missed in the lap before, and had passed again since
    /// Bibs and times that were not taken either: no lap lies between them and the rider's others, or he has all his
    /// laps, or an official has deleted that pass or given it to another bib.
    QStringList disputed = {};
    QStringList tooLate = {}; ///< bibs and times that were not taken, as the race has not lasted so long
    QStringList leftOut = {}; ///< lines that are no bib, or no bib and time
};

/// How the clock of a file goes is told by the riders whom both have seen, or by the official.
enum class TheirClock {
    isCompared,
    wasEqual, ///< he has said so of an earlier file: it still is where no rider tells otherwise
    isEqual,
};

/// A pass a line, "235" or "235,01:02:03", also with hundredths or thousandths. The file may be another timekeeper's,
/// who saw some of the same riders: his times are put right by the clock of this race, and those who were missed here
/// pass in the lap that their times tell. Whatever stands in its list of a later lap goes on to that one.
/// Without times, and where the lists are points or legs, they pass in the one that is viewed, and as many lines of a
/// bib as it has passes there count as taken already. So a file that grows can be loaded again.
PassesTaken loadBibsAndTimes(LapRace& race, PassRegistration& registration, const QString& path,
    const PassRegistration::NewLapQuestion& ask, TheirClock clock = TheirClock::isCompared);
/// Every bib of "Dorsals.txt" in the race's folder passes now.
PassesTaken loadBibs(LapRace& race, PassRegistration& registration, const PassRegistration::NewLapQuestion& ask);

}
