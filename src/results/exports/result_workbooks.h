#pragma once
#include "common/office/workbook_order.h"
#include "platform/text/text.h"
#include "results/shown_results.h"

/// The workbooks and files that are made of the classification on show: one table for the menu.
namespace results {

struct ResultWorkbook {
    const char* command;
    platform::Text caption;
    QString source; ///< in the print folder
    QString second; ///< in the masters folder
    const char* target; ///< "%" is the race's place; in the copies folder
    const char* mode;
    QStringList (*lines)(const ShownResults&);
    bool countsRows = false;
    bool isInternational = false; ///< these sources are written together, so that they are of the same classification
};
const std::vector<ResultWorkbook>& resultWorkbooks();

/// Writes the source, and gives the order for the spreadsheet program. A Failure when there is nobody to list.
common::WorkbookOrder prepareWorkbook(
    const ResultWorkbook& workbook, const ShownResults& shown, const common::Folders& folders);

/// Bib, time and laps in a file for other programs; gives its path.
QString writeTimesFile(const ShownResults& shown, const common::Folders& folders);

/// What the national federation's ranking asks for: the riders of the race and their results.
std::vector<common::WorkbookOrder> prepareRankingWorkbooks(const common::Race& race);

}
