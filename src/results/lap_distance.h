#pragma once
#include "common/race/race.h"

namespace results {

/// Before a lap race is classified, its record takes the laps and the distance of the first group of its set-up, as
/// far as that has them. The standard preset stands in only for a race with neither a set-up nor figures of its own.
void llegirCategoriesBTT(common::Race& race);

}
