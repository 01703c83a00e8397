#pragma once
#include "challenge/computation/race_rows.h"

namespace challenge {

/// Every rider of the races once, with his result of each, though not all of his numbers were known in each. Whoever
/// is one rider has one identity in `rows` then. Takes their `entries`, and adds to their `remarks` who had to stay
/// out.
std::vector<RiderStanding> fusionaCorredors(SeriesRows& rows);

}
