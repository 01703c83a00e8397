#pragma once
#include "timetrial/ui/trial_commands.h"

namespace timetrial {

/// Sends the times of the point in work by mail or on a drive, and takes those that came so.
void openTimesExchange(Desk& desk);

/// The question before times go that only this computer has.
QString wordsOnTimesGoing(const QStringList& times);

}
