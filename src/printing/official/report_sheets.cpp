#include "printing/official/report_sheets.h"

#include "printing/report_lines.h"

namespace printing {

ReportSheets::ReportSheets(Listing listing, const PrintSettings& settings)
    : listing_(std::move(listing))
    , settings_(settings)
    , room_(roomForLines(settings, printersEdge + 1))
{
    beginSheet();
}

void ReportSheets::beginSheet()
{
    pages_.emplace_back().margin = room_.left();
    x_ = 0;
    y_ = room_.top();
}

double ReportSheets::widthOf(const QString& text) const
{
    return double(text.size()) * type_.size * characterWidth * millimetresInPoint;
}

double ReportSheets::lineHeight() const
{
    constexpr double ofType = 1.15;
    return type_.size * ofType * millimetresInPoint;
}

void ReportSheets::write(double x, const QString& text)
{
    if (y_ + lineHeight() > room_.bottom())
        beginSheet();
    x_ = x + widthOf(text);
    if (!text.trimmed().isEmpty())
        pages_.back().texts.push_back(
            {text, {room_.left() + x, y_, widthOf(text), lineHeight()}, type_.size, type_.bold, type_.underlined});
}

void ReportSheets::writeWithin(double x, double end, const QString& text)
{
    const Type usual = type_;
    if (const double width = widthOf(text); width > end - x)
        type_.size *= (end - x) / width;
    write(x, text);
    type_ = usual;
    // Its middle stays in line with the texts beside it.
    if (!text.trimmed().isEmpty())
        pages_.back().texts.back().area.setHeight(lineHeight());
}

void ReportSheets::writeFigures(double base, const QString& figures)
{
    constexpr double end = 2;
    write(base + end - widthOf(figures), figures);
}

void ReportSheets::endLine()
{
    x_ = 0;
    y_ += lineHeight();
}

void ReportSheets::writeLine(double x, const QString& text)
{
    write(x, text);
    endLine();
}

void ReportSheets::writeCentred(const QString& text)
{
    writeLine((room_.width() - widthOf(text)) / 2, text);
}

void ReportSheets::writeParagraphs(double x, const QString& text)
{
    const auto most = qsizetype((room_.width() - x) / widthOf("0"));
    for (const QString& paragraph : text.split(u'\n'))
        for (const QString& line : folded(paragraph, most))
            writeLine(x, line);
}

std::vector<Page> ReportSheets::take()
{
    addPageLines(pages_, listing_, settings_);
    return std::move(pages_);
}

}
