#pragma once
#include "challenge/paper/list_row.h"
#include "challenge/reports/lot_informes_challenge.h"

/// One ranked list of riders, written into the reports of a series.
namespace challenge {

struct PrintedList {
    QString title;
    std::vector<ListRow> rows;
    Strand strand = Strand::general;
    bool isGeneral = false; ///< it stands whole in the reduced reports, which have three rows of the others
};

/// Into the six general reports, the summary, the podiums and the spreadsheet's file.
void llistatGeneral(LotInformesChallenge& lot, const StandingsPaper& paper, const PrintedList& list);

/// Its block in one of the six general reports.
QStringList listBlock(Report report, const StandingsPaper& paper, const PrintedList& list);

/// The official report and the prize list take the general, or in a series without one every list. A rider's prize
/// counts once for the total, in however many lists he stands.
void llistatActaIPremis(LotInformesChallenge& lot, const StandingsPaper& paper, const std::vector<PrintedList>& lists);

}
