#pragma once
#include "printing/race/rider_columns.h"

/// Rows that other programs read: items with commas between them.
namespace printing {

/// Everything about the rider, for spreadsheets: "Clasificacion-EXCEL.txt", until the one of `result_files.h` replaces
/// it.
QStringList spreadsheetTitles();
RiderText spreadsheetRow();
/// The international results format.
RiderText resultsRow();
/// What a series reads of each of its races.
RiderText seriesRow();
/// Whom the national federation ranks: not who came outside the time limit.
bool isRankedByFederation(const RiderRow& row);
/// Its results, general and by category.
RiderText federationRow();
RiderText federationCategoryRow();

}
