#pragma once
#include "common/race/race.h"

namespace timetrial {

/// The program may have ended between a time's capture and the rider who was to get it. Then he gets it now, whichever
/// window the race is opened with. On the track all events share one list, so nobody can tell whose rider it was.
void giveInterruptedTimes(const std::shared_ptr<common::Race>& race);

}
