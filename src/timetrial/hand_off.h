#pragma once
#include "printing/race/live_page.h"
#include "screens/hand_off.h"
#include "timetrial/timing/timekeeper.h"

namespace timetrial {

/// The trial as it stands, on its way to the screens. Also brings the race's own folder up to date.
screens::HandOff handOff(Trial& trial, const Timekeeper& timekeeper);

/// The general classification, or at a timing point that of the point.
printing::LivePage livePage(const Trial& trial);

}
