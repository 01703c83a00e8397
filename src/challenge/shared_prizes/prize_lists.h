#pragma once
#include "challenge/shared_prizes/prize_totals.h"
#include "platform/tables/workbook.h"

/// Who gets how much: on paper and as a workbook. Of the kinds of prizes only those that somebody has won are shown.
namespace challenge {

/// By surname; who has won nothing is left out.
QStringList winnersList(const PrizeTotals& totals);
QStringList winningTeamsList(const PrizeTotals& totals);

/// Both tables on one sheet.
platform::FormattedSheet prizeSheet(const PrizeTotals& totals);

}
