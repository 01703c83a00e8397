#pragma once
#include "riders/exchange/import.h"

/// Riders who are copied from a spreadsheet, under a row of headings that tells what their columns hold.
namespace riders::imports {

/// All riders, or those who are not in the table yet.
extern const ImportFormat pastedRows, pastedNewcomers;

/// The rows as they were copied, from the headings on; titles may stand above them. A Failure where none says the
/// names: every rider would be refused, one by one.
ImportLines rowsToPaste(const QString& copied);
/// How many of them name riders who are in the table already. They would stand there twice. On connections of its own,
/// in any thread.
int pastedAgain(const QString& database, const ImportLines& lines, const ImportTarget& target);
/// What they would lose: the columns that are not known or too narrow, and the names, categories and races for which
/// none is left. `numCursa` is the race in view, where categories ride in several.
QStringList lostByPasting(const ImportLines& lines, const EntryOffer& offer, int numCursa = 0);

}
