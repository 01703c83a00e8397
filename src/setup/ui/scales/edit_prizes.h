#pragma once
#include "platform/ui/commands/handlers.h"
#include "setup/scales/prize_list.h"

namespace setup {

/// Where prize tables lie, and what the scale window has to know of them.
struct PrizeFolder {
    QString folder;
    QString whose; ///< the race or the saved set
    QString categories; ///< the database whose categories can be picked
    bool ofChallenge = false; ///< the tables of a series' own general
    QString raceCategory = {}; ///< of the series
};

/// Opens the scale window on these tables of the list, one after the other until the operator
/// leaves one. Tables that got categories are renamed in the list. `done` follows the last.
void editPrizes(QWidget* opener, const PrizeFolder& where, std::vector<size_t> tables, platform::Reply<> done);
/// On all of them.
void editAllPrizes(QWidget* opener, const PrizeFolder& where, platform::Reply<> done);

}
