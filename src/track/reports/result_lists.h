#pragma once
#include "track/meeting/groups.h"
#include "track/meeting/meeting.h"
#include "track/reports/report.h"

/// The results of a meeting on paper. Events are classified as they stand; one without a result is left out.
namespace track {

/// Of the event in work.
Report eventResults(const Meeting& meeting, Layout layout);
Report allEventResults(const Meeting& meeting, Layout layout);
/// The official report: who held the meeting, every event with the riders' licences, the commissaires' remarks.
Report meetingReport(const Meeting& meeting);

/// It ends before the first rider without points. `selection` is the title of the categories; empty for all.
Report generalResults(
    const common::Race& race, const Tally& tally, const Standings& ranked, const QString& selection, Layout layout);

}
