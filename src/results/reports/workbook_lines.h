#pragma once
#include "common/office/workbook_order.h"
#include "common/race/race.h"
#include "racedata/rider.h"

/// The comma-separated lines, with fields of fixed width, from which the workbooks of lap races and of time trials in
/// two runs are made.
namespace results {

/// Lies in the race's folder.
inline const QString workbookSource = QStringLiteral("pasos_Temps.txt");

/// A line for each rider: bib, name, licence, sponsor, category, laps (`nVoltes`), place, place in the category.
QStringList carregaLiniesVoltes(const std::vector<racedata::Rider>& riders);
/// A line for each rider: who he is, the time of each run and the total, with the thousandths in fields of their own.
QStringList carregaLiniesTempsMangues(const std::vector<racedata::Rider>& riders);

/// Somebody has finished a second run.
bool hasTwoRuns(const std::vector<racedata::Rider>& riders);
/// Writes the source, and gives the order for the spreadsheet program.
common::WorkbookOrder writeTwoRunWorkbook(const common::Race& race, const std::vector<racedata::Rider>& riders);

}
