#pragma once
#include "capture/chronometer/alge_line.h"
#include "timetrial/timing/timekeeper.h"

/// What the lines of a chronometer mean in a time trial: finishes, starts, and finishes that are taken back.
namespace timetrial {

/// Logs the line and does what it means. A finish goes to the bib in the box, a start to that of the line.
Taken tractament(Timekeeper& timekeeper, const capture::AlgeLine& line, bool everyChannelFinishes);
/// A logged line once more, for this bib.
Taken reuse(Timekeeper& timekeeper, const capture::AlgeLine& line, int dorsal, bool everyChannelFinishes);

/// Of the run in work.
platform::RecordFile<capture::AlgeLine> captureLog(const Trial& trial);
QString chronometerSetupFile(const common::Race& race);

}
