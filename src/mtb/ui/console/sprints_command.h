#pragma once
#include "mtb/ui/console/desk.h"

namespace mtb {

/// Opens the points-race window with the laps as they stand and the first four of the lap that is shown. Only races
/// with sprints show it.
platform::Command sprintsCommand(Desk& desk, const QString& name, const QString& caption);

}
