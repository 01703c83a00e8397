#pragma once
#include "challenge/reports/general_list.h"

/// The compact reports of a series, two riders to a line: one in the order of the places, one in that of the bibs.
namespace challenge {

void beginTwoColumnLists(LotInformesChallenge& lot, const StandingsPaper& paper);
void addTwoColumnLists(
    LotInformesChallenge& lot, const StandingsPaper& paper, const ListEntry& entry, const PrintedList& list);

}
