#pragma once
#include "racedata/rows.h"
#include "riders/exchange/import.h"

/// How a line whose fields are columns of the rider list becomes a rider.
namespace riders::imports {

/// The column of each field of a line, from the first on; none for a field that is not read.
using Form = racedata::Columns<racedata::Rider>;
Form formOf(const QStringList& names);
/// Columns whose heading says nothing to us are left out, and the operator reads which.
void nameUnknown(Import& intake, const Form& form);

/// An empty field leaves its column as it is.
racedata::Rider riderOf(const ImportLine& line, const Form& form);
void fillIn(QString& field, const QString& otherwise);
/// Neither missing nor made up.
bool isKnown(const QString& number);
/// A file or another race may be older than they are.
void keepNumbers(
    racedata::Rider& rider, const racedata::Rider& before, std::initializer_list<QString racedata::Rider::*> numbers);
/// A file may have held only the nearest letters to those of his name: "Lukasz" stays "Łukasz".
void keepLetters(racedata::Rider& rider, const racedata::Rider& before);
bool isBibField(const QString& field);

/// Riders who are replaced lose their results.
void backUp(Import& intake);

}
