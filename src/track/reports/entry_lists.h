#pragma once
#include "track/meeting/meeting.h"
#include "track/reports/report.h"

namespace track {

/// These riders of the event in work, in this order.
Report entryList(const Meeting& meeting, const Entrants& entered, Layout layout);
/// Every event that has riders, by bib.
Report allEntryLists(const Meeting& meeting, Layout layout);

}
