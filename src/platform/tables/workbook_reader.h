#pragma once
#include <QStringList>
#include <vector>

namespace platform {

/// The rows of a workbook's (.xlsx) first sheet that hold anything, every cell as a text. A Failure when the file is
/// no workbook.
struct WorkbookRow {
    int number; ///< from 1
    QStringList cells;
};
std::vector<WorkbookRow> readWorkbook(const QString& path);

}
