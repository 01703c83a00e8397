#pragma once
#include "racedata/bibs/pass_bibs.h"

namespace racedata {

/// The captured times of a time trial follow their riders to other bibs. One whose rider has left, or has no bib, waits
/// for a bib again, or for him to come back into the list.
void moveCapturedTimes(platform::Transaction& riders, const BibMoves& moves, const Starters& list, MovedPlaces& places);

/// Their starts stay with them, but whoever wore another one's bib has left at that one's start. Once anybody has left,
/// says who has got a new bib.
QString startsWithNewBibs(const QString& folder, const BibMoves& moves);

}
