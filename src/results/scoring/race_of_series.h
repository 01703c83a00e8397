#pragma once
#include "common/race/race.h"

/// Races travel between computers, and may have stood alone on another one.
namespace results {

/// Whatever lies in the folder of a challenge or stage race is a race of that, with the number that it has there. One
/// that was classified elsewhere counts as corrected until it is classified again. One that is new in a challenge ranks
/// its teams by the rule of the others (`setup::takeTeamRule`). Other races stay as they are.
void joinSeries(common::Race& race);

/// Whether the race that lies in `folder` has a scoring in its series that the one that comes back lacks.
bool keepsScoring(
    const common::Installation& installation, const QString& folder, const common::RegistreCursa& returning);
/// Gives it to the race in the folder `returning`, which will take its place, with the points that were given by hand.
void keepScoring(const QString& folder, const QString& returning);

}
