#pragma once
#include "common/print_titles.h"
#include "printing/print_settings.h"

#include <QImage>
#include <QPointF>
#include <QRectF>
#include <QStringList>

#include <vector>

/// Report lines become pages here, to the last millimetre; what paints them decides nothing.
namespace printing {

/// A line where it stands on the sheet.
struct PrintedLine {
    QString text;
    QPointF corner; ///< upper left, millimetres from that of the sheet
    double size = 0; ///< points
    bool heading = false; ///< in a proportional type; all others in a fixed-pitch one
};

using Page = std::vector<PrintedLine>;

/// A line with "/" alone begins a new page and a first "." makes a small heading. Larger
/// headings are told by the print titles of the race's language. A line too wide for the sheet
/// narrows the margin first and then the type of all lines, so that columns stay aligned and whole.
std::vector<Page> pagesOf(const QStringList& lines, const common::PrintTitles& titles, const PrintSettings& settings,
    double leftMargin, PrintForm form);

/// Millimetres.
QSizeF sheetSize(bool landscape);
QSizeF ownSizeOf(const QImage& picture);
/// Where a picture goes: in its own size, or smaller when it would run into the text or off the sheet.
QRectF pictureArea(PagePlace place, QSizeF ownSize, bool landscape);

}
