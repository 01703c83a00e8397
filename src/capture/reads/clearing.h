#pragma once
#include "capture/reads/timing_systems.h"

namespace capture {

/// For the next race: a safety copy, an empty source, and the counts of the race's captures set back, in this order.
/// The first Failure ends it. A database that an outside program keeps is never written: its reads count as taken
/// instead. Returns how many do.
int clearReads(const TimingSystem& system, const QString& path, const QString& raceFolder);

}
