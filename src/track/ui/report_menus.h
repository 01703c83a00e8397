#pragma once
#include "platform/ui/windows/window.h"
#include "track/reports/report.h"

namespace track {

/// A list that the three menus offer.
struct ReportEntry {
    std::function<QString(printing::Output)> caption;
    std::function<Report()> make;
    platform::Command::Condition isShown = {};
    std::function<bool()> mayGoOut = {}; ///< asked before
};

/// "subimp", "subedit" and "subW", each with all entries.
std::vector<platform::Command> reportMenus(
    platform::Window& window, const common::Folders& folders, const std::vector<ReportEntry>& entries);

/// The page header and the two calculators; `first` is the index in the name of the first calculator.
std::vector<platform::Command> officeTools(
    platform::Window& window, const common::Installation& installation, int first);

}
