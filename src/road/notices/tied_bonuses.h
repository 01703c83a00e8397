#pragma once
#include "common/race/race.h"

namespace road {

/// Names the riders whom the official has tied at the finish, and who have got different seconds there: the lower bib
/// takes those of the better place. Empty without any, and where seconds given by hand have made them equal.
QString remarkOnTiedBonuses(const common::Race& event);

}
