#pragma once
#include "common/race/race.h"

namespace riders {

/// Writes "DatosM.txt" in the race's folder: on which computer its riders were registered, how old the masters of
/// licence holders were there, and who its commissaires are.
void dadesActaMasters(const common::Race& race);

}
