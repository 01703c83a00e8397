#pragma once
#include "platform/ui/commands/handlers.h"
#include "timetrial/trial.h"

namespace timetrial {

/// Start hour and intervals of the run in work. `changed` hears what the operator must know once riders have new
/// starts.
void openStartData(QWidget* opener, Trial& trial, platform::Reply<> stored, platform::Reply<QString> changed);
void openStartHour(QWidget* opener, Trial& trial, platform::Reply<> stored, platform::Reply<QString> changed);

}
