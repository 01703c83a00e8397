#pragma once
#include "timetrial/ui/trial_commands.h"

#include <functional>

namespace timetrial {

/// Sends the times of the point in work by mail or on a drive, and takes those that came so.
void openTimesExchange(Desk& desk);

/// Asks before times that only this computer has are replaced, and again if more of them have come under the question;
/// true also when there are none.
bool confirmsTimesGoing(QWidget* opener, const std::function<QStringList()>& timesGoing);

}
