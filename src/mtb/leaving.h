#pragma once
#include "mtb/classification/classification.h"

/// What the laps say becomes the result of the event, in all of its races, once their console is left.
namespace mtb {

struct ConsoleLeft {
    QStringList complaints = {}; ///< why something could not be written
    QString corrections = {}; ///< what became of results that had been entered or corrected at the finish, in words
};
/// After a Failure the race has no results yet.
ConsoleLeft desaTancament(LapRace& race, Classification& classification);

/// Before an event is classified whose console may have been left long ago: the same once more for riders and groups
/// that have changed since. What was corrected by hand stays; where both cannot be had, nothing is stored. Does nothing
/// for any other event, nor while a console is open on another computer.
void followLaterChanges(common::Race& event);

/// Does the work of leaving the console if a power cut has kept it from being done.
void leaveInterruptedConsole(common::Race& event);

}
