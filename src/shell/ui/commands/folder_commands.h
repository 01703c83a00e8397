#pragma once
#include "shell/ui/main/main_desk.h"

/// The main window's commands on the folders of races and series: new, renamed, deleted.
namespace shell {

/// A race or a series, as the list holds them.
void askForNewEntry(MainDesk& desk);
void askForRaceTitle(MainDesk& desk);
void askForSeriesTitle(MainDesk& desk);

void deleteChosenRace(MainDesk& desk);
void deleteChosenSeries(MainDesk& desk);

void emptyCopiesFolder(MainDesk& desk);
void emptyTransferFolder(MainDesk& desk);

}
