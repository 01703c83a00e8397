#pragma once
#include "common/race/race.h"

namespace riders {

/// Bibs that too many riders carry, in a sentence; empty when there is none.
QString comprovaDorsalsRepetits(const common::Race& race);

}
