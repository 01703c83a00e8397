#pragma once
#include "timetrial/ui/trial_commands.h"

namespace timetrial {

/// Start times from a file that is chosen and followed from then on, also by the next window of the race. Another one
/// can be chosen there, or as long as nobody has a start from the first.
platform::Command startTimesCommand(Desk& desk);

}
