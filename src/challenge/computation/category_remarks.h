#pragma once
#include "challenge/computation/race_rows.h"
#include "challenge/lists/generals.h"

namespace challenge {

/// In a series by points: whose points cannot be compared, though one list ranks them, as they were won among riders of
/// another race, group or category; and whom no list has. It is added to the remarks of `rows`. Of the races before the
/// one with the number `from` the operator has been told.
void remarkOnCategories(
    SeriesRows& rows, const Standings& standings, const DividedRace& divided, const QString& folder, int from);

}
