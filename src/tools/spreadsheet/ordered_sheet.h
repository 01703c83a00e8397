#pragma once
#include "common/office/workbook_order.h"
#include "tools/spreadsheet/workbook_modes.h"

namespace tools {

/// Every line of the order's source, laid out as its mode says.
platform::FormattedSheet orderedSheet(const common::WorkbookOrder& order, const WorkbookMode& mode);

/// The lap table of a race of one lap has no lap columns, and its riders' codes only on request.
bool isOneLapTable(const common::WorkbookOrder& order, const WorkbookMode& mode);
void leaveOutRiderCodes(platform::FormattedSheet& lapTable);

/// As comma-separated text: every cell as the workbook shows it, every line with all columns.
QStringList linesOfSheet(const platform::FormattedSheet& sheet);

}
