#pragma once
#include "mtb/ui/console/desk.h"

namespace mtb {

class ChipCapture;
class LinkDesk;

/// The menu bar of the lap console.
std::vector<platform::Command> consoleMenus(Desk& desk, ChipCapture& capture, LinkDesk& link);

/// The three ticks that stand in sight, under the passes.
std::vector<platform::Command> passOptions(Desk& desk);

platform::Command lapsAndDistances(Desk& desk);

}
