#pragma once
#include "timetrial/ui/trial_commands.h"

namespace timetrial {

/// Start times from a file that is chosen and followed from then on, until the window closes. Another one can be chosen
/// as long as nobody has a start from it.
platform::Command startTimesCommand(Desk& desk);

}
