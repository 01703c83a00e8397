#pragma once
#include "challenge/lists/special_lists.h"
#include "challenge/paper/list_row.h"

/// The standings as comma-separated rows, from which the spreadsheet program makes workbooks. It reads them by
/// position.
namespace challenge {

/// All fields of a list under a line of their names; nothing for an empty list.
QStringList spreadsheetBlock(const StandingsPaper& paper, const std::vector<ListRow>& rows);

/// In the layout of the international federation's results. `special` names the classification whose points rank the
/// list, where these are not those of its strand.
QStringList exportaChallengeUCI(const std::vector<ListRow>& rows, std::optional<Special> special);

/// The list with points or times, to start the next race by.
QStringList exportaOrdreSortidaChallenge(const std::vector<ListRow>& rows, std::optional<Special> special);

/// Everybody who has not withdrawn, by bib, with his place in the general and his identity number.
QStringList exportaOrdreSortida(const StandingsPaper& paper);

}
