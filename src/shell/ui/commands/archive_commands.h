#pragma once
#include "shell/ui/main/main_desk.h"

/// The main window's commands that send races and series away as one file, and take them back.
namespace shell {

/// The race in work to a drive, by mail or into the folder of copies; then the check of the drives.
std::vector<platform::Command> raceArchiveCommands(MainDesk& desk);
/// The same for the series that is shown, with all its races.
std::vector<platform::Command> seriesArchiveCommands(MainDesk& desk);

/// Asks for an archive, and puts the race or series in it where it belongs.
void restoreRaces(MainDesk& desk);

}
