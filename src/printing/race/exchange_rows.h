#pragma once
#include "printing/race/rider_columns.h"

/// Rows that other programs read: items with commas between them.
namespace printing {

/// Everything about the rider, for spreadsheets.
QStringList spreadsheetTitles();
RiderText spreadsheetRow();
/// The international results format.
RiderText resultsRow();
/// What a series reads of each of its races.
RiderText seriesRow();
/// The national federation's results, general and by category.
RiderText federationRow();
RiderText federationCategoryRow();

}
