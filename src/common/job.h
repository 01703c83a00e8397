#pragma once
#include <QString>

namespace common {

/// The jobs of a race. A window that closes can name the one to go on with.
enum class Job {
    none,
    raceData,
    registrations,
    finishEntry,
    classifications,
    lapTiming,
    timeTrialTiming,
    viewClassifications,
    officialReport,
    trackEntries,
    trackResults,
    rankingExport,

    // Of the challenge or stage race that the race belongs to
    challengeSettings,
    viewStandings,
    addToStandings,
    recomputeStandings,
    standingsReport,
};

struct NextJob {
    Job job = Job::none;
    QString entry = {}; ///< what was typed and belongs to the next window, such as a bib
};

}
