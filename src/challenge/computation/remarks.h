#pragma once
#include "challenge/computation/race_rows.h"

/// What the operator has to know of the races before he hangs up their standings. It is added to the remarks of `rows`.
/// Of the races before the one with the number `from` he has been told: some remarks come only once.
namespace challenge {

/// A race in which nobody has a place cannot count, and throws a Failure; of what has changed since its classification
/// the operator is told. Races count from 1.
void demandClassified(SeriesRows& rows, int number, int from);

void remarkOnRiders(SeriesRows& rows, const Standings& standings);
/// Which teams lack a race as their club had another name in it; and, in a series by points, that teams have none.
void remarkOnTeams(SeriesRows& rows, const Standings& standings, const QString& folder, int from);

}
