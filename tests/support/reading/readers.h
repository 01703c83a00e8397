#pragma once
#include <QImage>
#include <QMap>
#include <QStringList>

/// What other people's programs make of what this system writes.
namespace test {

/// Another Python on the path does not see the distribution's modules.
inline const QString debianPython = "/usr/bin/python3";

/// Fails the test when the program does.
QString outputOf(const QString& program, const QStringList& arguments);

/// The text of the QR or bar code in the picture.
QString scanned(const QImage& picture);

/// The cells of a workbook by their names, such as "B2": the value, with texts in apostrophes and
/// formulas marked "formula", then what there is of "bold", the size, "center" or "left", the fill
/// and a time format. "sheet" is the sheet's name, "B" the width of that column.
QMap<QString, QString> cellsOfWorkbook(const QString& path);

}
