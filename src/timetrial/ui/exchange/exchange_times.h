#pragma once
#include "timetrial/ui/trial_commands.h"

namespace timetrial {

/// Sends the times of the point in work by mail or on a drive, and takes those that came so.
void openTimesExchange(Desk& desk);

/// Asks before times that only this computer has are replaced; true also when there are none.
bool confirmsTimesGoing(QWidget* opener, const QStringList& names);

}
