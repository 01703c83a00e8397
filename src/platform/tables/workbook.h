#pragma once
#include <QStringList>

#include <optional>
#include <vector>

/// Workbooks (.xlsx) that any spreadsheet opens. Their columns are as wide as their contents, no
/// cell is ever a formula, and the file is replaced in one step.
namespace platform {

/// A table of texts under a line of headings.
struct Sheet {
    QString name; ///< at most 31 characters, none of []:*?/\ among them
    QStringList headings;
    std::vector<QStringList> rows;
};

/// Every cell stays the text it is: "007" keeps its zeros.
void writeWorkbook(const QString& path, const Sheet& sheet);

struct SheetColumn {
    enum class Kind {
        text,
        general, ///< "12" and "-2.5" become numbers; "007" and all else stay texts
        duration, ///< "25:03:10" becomes a time value
    };
    enum class Side { usual, left, centre };

    Kind kind = Kind::text;
    Side side = Side::usual;
    bool prominent = false; ///< larger and bold

    bool operator==(const SheetColumn&) const = default;
};

struct HeadingLook {
    bool bold = false;
    bool centred = false;
    unsigned fill = 0; ///< 0xRRGGBB; 0 for none
    int filledColumns = 0; ///< 0: as many as have a heading
};

struct FormattedSheet {
    QString name;
    std::vector<QStringList> rows = {};
    std::vector<SheetColumn> columns = {}; ///< those beyond hold texts
    size_t titleRows = 0; ///< at the top; they may run over their columns
    std::vector<size_t> headingRows = {};
    HeadingLook heading = {};
};

void writeFormattedWorkbook(const QString& path, const FormattedSheet& sheet);

/// Of "h:mm:ss", with any number of hours.
std::optional<int> secondsOfDuration(QStringView cell);

}
