#pragma once
#include "timetrial/ui/trial_commands.h"

namespace timetrial {

/// "Ordinador remot": the race on another computer, its clock, and the times of a point that travel in files.
platform::Command remoteMenu(Desk& desk);

}
