#pragma once
#include <QStringList>

#include <vector>

/// Workbooks (.xlsx) that any spreadsheet opens.
namespace platform {

/// A table of texts under a line of headings.
struct Sheet {
    QString name; ///< at most 31 characters, none of []:*?/\ among them
    QStringList headings;
    std::vector<QStringList> rows;
};

/// Replaces the file in one step. Every cell stays the text it is: "007" keeps its zeros, and
/// "=1+1" is no formula.
void writeWorkbook(const QString& path, const Sheet& sheet);

}
