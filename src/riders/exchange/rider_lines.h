#pragma once
#include "racedata/entries/paired_riders.h"
#include "racedata/rows.h"
#include "riders/exchange/import.h"

/// How a line whose fields are columns of the rider list becomes a rider.
namespace riders::imports {

/// The column of each field of a line, from the first on; none for a field that is not read.
using Form = racedata::Columns<racedata::Rider>;
Form formOf(const QStringList& names);
/// The field of that column, from 1; 0 where no field has it.
int placeOf(const char* column, const Form& form);
/// Those that have no column.
QStringList unknownHeadings(const ImportLine& headings, const Form& form);
/// Columns whose heading says nothing to us are left out, and the operator reads which.
void nameUnknown(Import& intake, const Form& form);

/// An empty field leaves its column as it is.
racedata::Rider riderOf(const ImportLine& line, const Form& form);
/// Gives him the club, sponsor and chip that nobody may lack.
void complete(racedata::Rider& rider);
/// A file may have held only the nearest letters to those of his name: "Lukasz" stays "Łukasz".
void keepLetters(racedata::Rider& rider, const racedata::Rider& before);
bool isBibField(const QString& field);
/// Letters in its place would be stored as no bib.
bool hasSoundBib(const ImportLine& line, const Form& form);
/// Of a number that is wider than its column a sheet tells only the beginning, or nothing: "1,00482E+10", "###". Where
/// commas part the fields, the first of these stands in two.
bool hasCutNumber(const QString& text);
/// People tick a row of a sheet with "x" or "sí", or write "no"; its tick boxes say "TRUE", "VERDADERO" or "CERT". In
/// the cup's column the legs of a relay have letters.
void takeMarks(racedata::Rider& rider);
/// A date that is none is named, and the chip counts as not active.
void takeEndOfChip(Import& intake, const ImportLine& line, racedata::Rider& rider);

/// The riders of the lines, under the numbers of these, and those of a table.
racedata::PairedRiders pairedWith(const platform::Database& database, const QString& table, const ImportLines& lines,
    const std::function<racedata::Rider(const ImportLine&)>& riderOfLine, racedata::PairedRiders::Lists lists);

/// Riders who are replaced lose their results.
void backUp(Import& intake);

}
