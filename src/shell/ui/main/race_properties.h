#pragma once
#include "shell/ui/main/main_desk.h"

namespace shell {

/// What the last classification has noted of the race in work: its data, its winners, its prizes.
void showRaceProperties(MainDesk& desk);
/// The same for all races of the series that is shown, as its last recalculation has noted them.
void showSeriesProperties(MainDesk& desk);

}
