#pragma once
#include <QStringList>

namespace common {

/// What the main program asks of the spreadsheet program: the seven lines of "directori.txt" in
/// the program folder. Windows hand it over with `orderWorkbook` (common/ui/small_programs.h).
struct WorkbookOrder {
    QString source; ///< the comma-separated file, written before
    QString second; ///< name proposed for the comma-separated copy; in other modes a template's, which is not read
    QString target; ///< name proposed for the workbook
    QString rows = {}; ///< their number, or empty
    int laps = 0; ///< the most that a rider has done
    QString mode; ///< the keyword: "Clasificacion", "EXCEL_TORV"
    QString distance = {};
    QStringList sourceLines = {}; ///< when letters of them are beyond the code of the source

    /// A workbook has the names with all their letters, the file the nearest that its code has.
    void writeSource(const QStringList& lines);

    bool operator==(const WorkbookOrder&) const = default;
};

/// The place where one order at a time lies. A mark beside it says that it has not been read yet.
class WorkbookHandOff {
public:
    explicit WorkbookHandOff(const QString& programFolder);

    /// A program is on its way to the last order. One that has not come in ten seconds never will.
    bool isUnread() const;
    void write(const WorkbookOrder& order) const;

    /// A Failure when the file is missing or ends before the mode.
    WorkbookOrder read() const;
    /// Makes room for the next order.
    void markRead() const;

private:
    QString file_;
    QString lines_;
    QString mark_;
};

}
