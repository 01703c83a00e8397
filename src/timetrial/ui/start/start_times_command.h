#pragma once
#include "timetrial/ui/trial_commands.h"

namespace timetrial {

/// Start times from a file that is chosen once and followed from then on, until the window closes.
platform::Command startTimesCommand(Desk& desk);

}
