#pragma once
#include "common/race/race.h"

/// Races travel between computers, and may have stood alone on another one.
namespace results {

/// Whatever lies in the folder of a challenge or stage race is a race of that, with the number that it has there. One
/// that was classified elsewhere counts as corrected until it is classified again. One that is new in a challenge ranks
/// its teams by the rule of the others (`setup::takeTeamRule`). Other races stay as they are.
void joinSeries(common::Race& race);

/// The race that comes back to `folder` lacks the scoring in the series that the one there has.
bool lacksScoring(
    const common::RegistreCursa& returning, const QString& folder, const common::Installation& installation);
/// Gives it to the race in the folder `returning`, which will take its place, with the points that were given by hand.
void keepScoring(const QString& folder, const QString& returning);

}
