#pragma once
#include "common/race/race.h"
#include "printing/official/acta.h"

namespace results {

/// Keeps what was typed for the official report, and the closing block that later reports end with. The report that
/// lies in the print folder already gets the new block at once.
void storeReportOfRace(const common::Race& race, const printing::Acta& acta);
/// The same for the challenge or stage race of this race.
void storeReportOfSeries(const common::Race& race, const printing::Acta& acta);

}
