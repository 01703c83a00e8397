#pragma once
#include "printing/listing.h"

#include <QImage>
#include <QRectF>

#include <vector>

/// A listing becomes pages here. All measures are millimetres from the upper left corner of the
/// sheet; type sizes are points.
namespace printing {

struct PrintedLine {
    enum class Style {
        row, ///< fixed pitch
        columnTitles, ///< fixed pitch and bold: it stands just above a rule
        heading, ///< bold sans; it is set smaller if it is wider than its area
        rule, ///< through the middle of its area, in place of a line of hyphens
    };
    Style style = Style::row;
    QString text;
    QRectF area;
    double size = 0;
};

/// Under the banner of every sheet: "Clàssica dels Ports · 19/04/26 · Classificació general", "Pagina 2 de 3".
struct PageLine {
    QString subject;
    QStringList details;
    QString number;
    QRectF area; ///< from margin to margin; a hairline is its lower edge
};

/// Fixed pitch, set at its own place: the blocks of the official report.
struct PlacedText {
    QString text;
    QRectF area; ///< as wide as the text, as high as its line
    double size = 0;
    bool bold = false;
    bool underlined = false;
};

struct PrintedCode {
    QString content;
    QRectF area;
};

struct Page {
    double margin = 0; ///< at the left and at the right, of the pictures too
    PageLine head;
    std::vector<PrintedLine> lines;
    std::vector<PrintedCode> codes = {}; ///< bar codes
    std::vector<PlacedText> texts = {};
};

/// A line with "/" alone begins a new page. Headings are told by the printed titles of the
/// listing's language, or by a first ".". A line too wide for the sheet makes the type of all
/// rows smaller, so that columns stay aligned and whole.
std::vector<Page> pagesOf(const Listing& listing, const PrintSettings& settings);

/// Upright its rows would be too small to be read on a wall.
bool belongsAcross(const Listing& listing, PrintSettings settings);

/// Names the listing and counts the pages at the head of each, between its margins.
void addPageLines(std::vector<Page>& pages, const Listing& listing, const PrintSettings& settings);
/// What header and footer leave of a sheet with these margins.
QRectF roomForLines(const PrintSettings& settings, double margin);

QSizeF sheetSize(bool landscape);
/// Where a picture of these proportions goes: from margin to margin, unless that makes it too high.
QRectF pictureArea(PagePlace place, QSizeF proportions, bool landscape, double margin);

/// The width of a fixed-pitch character, as a part of its type size.
inline constexpr double characterWidth = 0.6001;
inline constexpr double millimetresInPoint = 25.4 / 72;
/// No printer reaches the edge of the sheet. Positions that reports and presets give count from here.
inline constexpr double printersEdge = 6;
/// A wide report shrinks to this part of its type size; lines that are wider still are folded.
inline constexpr double leastOfSize = 0.6;

}
