#pragma once
#include "printing/pages.h"

namespace printing {

/// Sheets that are filled from the top, text by text, each at its own place. Distances are millimetres, and those
/// across the sheet count from a millimetre inside what a printer reaches.
class ReportSheets {
public:
    struct Type {
        double size = 8; ///< points
        bool bold = false;
        bool underlined = false;
    };

    /// `listing` names the report at the head of each sheet.
    ReportSheets(Listing listing, const PrintSettings& settings);

    void setType(const Type& type) { type_ = type; }
    void moveDown(double distance) { y_ += distance; }
    void beginSheet();

    /// The line stays open for more.
    void write(double x, const QString& text);
    /// In smaller type where it would reach beyond `end`.
    void writeWithin(double x, double end, const QString& text);
    /// Behind the text before.
    void goOn(const QString& text) { write(x_, text); }
    /// Numbers of one column end at the same place, whatever their length; `base` is where one of a single figure
    /// begins.
    void writeFigures(double base, const QString& figures);
    void endLine();

    void writeLine(double x, const QString& text);
    void writeCentred(const QString& text);
    /// Breaks lines that are wider than the sheet.
    void writeParagraphs(double x, const QString& text);

    std::vector<Page> take();

private:
    double widthOf(const QString& text) const;
    double lineHeight() const;

    const Listing listing_;
    const PrintSettings settings_;
    const QRectF room_;
    std::vector<Page> pages_;
    Type type_;
    double x_ = 0;
    double y_ = 0;
};

}
