#pragma once
#include "printing/listing.h"
#include "timetrial/classification.h"

namespace timetrial {

/// Numbered as the entries of the three report menus.
enum class TrialReport {
    startSheet = 1,
    arrivalSheet,
    classification,
    classificationOnScreen,
    general,
    generalOnScreen,
    intermediatePoint = 8,
    withSplits,
    notClassified = 11,
};

struct ReportEntry {
    TrialReport report;
    platform::Text caption;
    const char* file;
    bool beginsGroup = false;
};
const std::vector<ReportEntry>& trialReports();

/// The track has only two of them.
bool isOffered(TrialReport report, const Trial& trial);
bool canBeMade(TrialReport report, const Trial& trial);

/// A classification is printed as the window shows it, so asking for one may change what is shown.
View viewFor(TrialReport report, View shown);

printing::Listing preparaInforme(const Trial& trial, const ReportEntry& entry, View shown);

}
