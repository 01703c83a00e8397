#pragma once
#include "mtb/ui/console/desk.h"

/// The console's commands for reports and statistics.
namespace mtb {

/// The submenus of "Opcions" for printer, editor and word processor. The console's print button opens "menuImprimir".
std::vector<platform::Command> reportMenus(Desk& desk);
/// The first entries of "Utilitats".
std::vector<platform::Command> statisticsCommands(Desk& desk);
/// For a double click on a pass, or on a row of the classification.
void showRiderStatistics(Desk& desk, int dorsal);

}
