#pragma once
#include "racedata/bibs/moves_by_race.h"

/// Riders whose whole registration list was emptied, or gave way to a backup. What was entered under their bibs stays
/// there: a wrong list may give way to the right one. The race notes where it stands when bibs change afterwards, so
/// that a backup which brings these riders back finds what is theirs.
namespace racedata {

/// To be called before they go.
void awaitRiders(platform::Transaction& riders, const QString& table);
void moveAwaited(platform::Transaction& riders, const MovesByRace& moves);

/// Before a backup takes the place of the list: those whom it brings back stand in the list again, each under the bib
/// that has what is his, and nobody else carries it. Says which of these bibs were other riders' in the meantime, if
/// something was entered under them.
QString tornaInscrits(platform::Transaction& riders, const QString& backup);

}
