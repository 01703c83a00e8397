#pragma once
#include <QStringList>

#include <vector>

namespace test {

/// The rows of a workbook's first sheet, each up to its last filled cell. A cell that is no text,
/// such as a number or a formula, fails the test.
std::vector<QStringList> rowsOfWorkbook(const QString& path);

}
