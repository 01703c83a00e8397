#pragma once
#include "common/values/refusals.h"

#include <optional>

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

/// What a closing window hands to the constructor of the next one; mostly nothing.
struct Handover {
    std::optional<int> dorsal = {}; ///< typed there, and not registered yet
    /// What a finish entry was keyed and has not taken. It reaches the race's next one, whatever is opened in between.
    std::optional<Refusals> refusals = {};
    /// What the official has to read about the work that he has ended. The next window tells it, or else the main one.
    QString told = {};
};

struct NextJob {
    Job job = Job::none;
    Handover handed = {};
};

}
