#pragma once
#include "common/office/workbook_order.h"
#include "mtb/classification/standings.h"

namespace mtb {

/// Writes the source of the workbook with the lap times of a list, and "Dorsals.txt" with the bibs of all passes.
/// Gives the order for the spreadsheet program.
common::WorkbookOrder writeLapWorkbook(const LapRace& race, const Standings& standings);

}
