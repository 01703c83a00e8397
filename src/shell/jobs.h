#pragma once
#include "common/race/job.h"
#include "common/race/race_kind.h"
#include "platform/text/text.h"
#include "shell/race_lists.h"

#include <vector>

/// The jobs of a race as one table: what they are called and for which races they are there.
namespace shell {

struct JobRules {
    enum class Races { all, notOnTrack, onTrack, inSeries };
    enum class Needs { nothing, lapTiming, timeTrialTiming, reports, classification, standings };
    /// What becomes of the reports in the print folder when the job opens.
    enum class Reports { stay, becomeOld };

    common::Job job;
    int index; ///< of its button, CommandTria(index)
    platform::Text caption;
    platform::Text tip;
    Races races = Races::all;
    Needs needs = Needs::nothing;
    Reports reports = Reports::stay;

    bool isOfSeries() const { return races == Races::inSeries; }
};
const std::vector<JobRules>& jobs();
const JobRules& rulesOf(common::Job job);

/// The menu of the chosen race: some of its jobs, under their own names.
struct MenuJob {
    common::Job job;
    platform::Text caption;
};
const std::vector<MenuJob>& menuJobs();

/// All that decides which jobs are open.
struct RaceState {
    common::RaceKind kind;
    Place place;
    int position = 1; ///< in its series
    bool hasReports = false; ///< the reports in the print folder are its own
    bool hasStandings = false; ///< they are up to date, and it counts in them
    bool canBeClassifiedAgain = false; ///< as it was, when its reports have given way to those of another race
};

/// Whether races of this place have the job at all.
bool isOffered(const JobRules& job, const Place& place);
/// Whether it can be done now.
bool isOpen(const JobRules& job, const RaceState& race);
/// What the job does, or what has to come before it.
QString tipOf(const JobRules& job, const RaceState& race);
/// Why the job is refused although it is open; empty when it is not.
QString refusal(common::Job job, const RaceState& race);

}
