#pragma once
#include "common/race/registre_cursa.h"

namespace common {

/// How many races of a series count, and in how many one must have taken part, is said by the last race. A record that
/// says nothing of it takes it over from the nearest race before it that does, so that a choice holds until somebody
/// changes it, whichever race becomes the last.
void takeRacesThatCount(RegistreCursa& record, const QString& raceFolder);

}
