#pragma once
#include "riders/exchange/import.h"

/// The imports whose lines are whole riders.
namespace riders::imports {

extern const ImportFormat registration; ///< of the regional federation
/// From a spreadsheet, under a row of headings: all riders, or those who are not in the table yet.
extern const ImportFormat pastedRows, pastedNewcomers;
/// Such rows as they were copied, from the headings on; titles may stand above them. A Failure where none says the
/// names: every rider would be refused, one by one.
ImportLines rowsToPaste(const QString& copied);
/// How many of such rows name riders who are in the table already. They would stand there twice. `numCursa` is the race
/// in view, where categories ride in several.
int pastedAgain(const platform::Database& database, const QString& table, const ImportLines& lines, int numCursa = 0);
/// What they would lose: the columns that are not known or too narrow, and the names, categories and races for which
/// none is left.
QStringList lostByPasting(const ImportLines& lines, const EntryOffer& offer, int numCursa = 0);
extern const ImportFormat textCopy; ///< as `textCopyColumns` writes it
extern const ImportFormat workbook; ///< the list as it went out, edited
extern const ImportFormat oldFile; ///< of the MS-DOS program: records, or lines of twenty values

/// The list of another race. As a new registration it resets all results; merged, it keeps them.
extern const ImportFormat otherRaceAsNew, otherRaceMerged;
extern const ImportFormat seriesMaster;
/// The marks of special classification 1 to 4, as another race has them.
extern const std::array<ImportFormat, 4> specialMarks;

}
