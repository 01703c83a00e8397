#pragma once
#include "printing/race/sections.h"

namespace printing {

/// The compact list of the day: the first half of the riders stands at the left, the second at
/// the right. `most` from the top, or everybody.
QStringList titlesOfTwoColumns(const ClassifiedRace& race);
QStringList llistatDosColumnes(
    const ClassifiedRace& race, const std::vector<racedata::Rider>& riders, int most = everybody);

}
