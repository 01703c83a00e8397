#pragma once
#include "common/race.h"

/// What a race gets before its settings are shown for the first time.
namespace setup {

/// Until its settings have been accepted once.
bool esCursaNova(const common::Race& race);

/// Gives a new race its table of categories, what its challenge or stage race hands down, and
/// the values that such a race usually has. Throws a Failure when the tie-break rules are missing;
/// everything else is stored then.
void valorsCursaNova(common::Race& race);

}
