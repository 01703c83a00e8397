#pragma once
#include "common/office/print_titles.h"

#include <QStringList>

/// Compact lists with two riders to a line.
namespace printing {

/// The first half of the rows runs down the left of the lines, the second down the right; below them stands the number
/// of riders classified. Nothing without rows.
QStringList inTwoHalves(const QStringList& rows, int halfWidth, const common::PrintTitles& titles, int classified);

/// A gap with its unit as one letter, "1:05 m"; two apostrophes for the same time.
QString gapWithLetter(const QString& gap, const QString& unit);

}
