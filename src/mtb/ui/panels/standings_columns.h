#pragma once
#include "mtb/race/field.h"
#include "platform/ui/grids/grid.h"

namespace mtb {

/// A column of the console's classification, and the order that a click on its heading asks of those who have not
/// passed.
struct StandingsColumn {
    platform::Column<Rider> column;
    QString order = {};
};

/// A relay shows teams, a points race its points in place of the time.
std::vector<StandingsColumn> columnes(const TimedRace& timed, bool thousandths);

}
