#include "results/ui/diploma/diploma_painter.h"

#include "printing/pages.h"

#include <QFontMetricsF>
#include <QPainter>

namespace results {

namespace {

constexpr double millimetresInMetre = 1000;
/// Positions count from a millimetre inside what printers reach.
constexpr double origin = printing::printersEdge + 1;

/// In its own size, with its upper left corner at the origin; one that would not fit from there is centred, and one
/// that is larger than the paper made to fit it.
QRectF areaOf(const QImage& picture, QSizeF sheet)
{
    QSizeF size(picture.width() * millimetresInMetre / picture.dotsPerMeterX(),
        picture.height() * millimetresInMetre / picture.dotsPerMeterY());
    if (size.width() > sheet.width() || size.height() > sheet.height())
        size.scale(sheet, Qt::KeepAspectRatio);
    const auto begin = [](double room, double length) { return std::min(origin + 1, (room - length) / 2); };
    return {QPointF(begin(sheet.width(), size.width()), begin(sheet.height(), size.height())), size};
}

/// How far to the right a text may go: to the edge of what printers reach, or to the race times beside it.
double endOf(const DiplomaLine& line, const std::vector<DiplomaLine>& lines, double edge)
{
    constexpr double gap = 3;
    const auto below = [](const DiplomaLine& each) { return each.y + each.size * printing::millimetresInPoint; };
    for (size_t i = DiplomaLayout::time + 1; i < lines.size(); ++i)
        if (lines[i].x > line.x && lines[i].y < below(line) && line.y < below(lines[i]))
            return std::min(edge, lines[i].x - gap);
    return edge;
}

}

QFont fontOf(const DiplomaField& field, double size)
{
    QFont font(field.font);
    font.setPointSizeF(std::max(size, 1.0));
    font.setBold(field.bold);
    font.setItalic(field.italic);
    font.setUnderline(field.underlined);
    font.setStrikeOut(field.struckOut);
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

QColor colourOf(const DiplomaField& field)
{
    return {field.colour & 0xFF, field.colour >> 8 & 0xFF, field.colour >> 16 & 0xFF};
}

void paintDiploma(QPainter& painter, const DiplomaLayout& layout, const DiplomaTexts& texts, const QImage& picture,
    DiplomaParts parts)
{
    const double dots = painter.device()->logicalDpiX() / 25.4;
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    if (!picture.isNull()) {
        const QRectF area = areaOf(picture, printing::sheetSize(layout.landscape));
        painter.drawImage(QRectF(area.topLeft() * dots, area.size() * dots), picture);
    }
    if (parts == DiplomaParts::pictureAlone)
        return;
    const double edge = printing::sheetSize(layout.landscape).width() - printing::printersEdge - origin;
    const std::vector<DiplomaLine> lines = linesOf(layout, texts);
    for (const DiplomaLine& line : lines) {
        QFont font = fontOf(*line.look, line.size);
        const double width = QFontMetricsF(font, painter.device()).horizontalAdvance(line.text) / dots;
        // Beside race times a long text begins further left; what still has no room is set smaller, never cut.
        const double end = endOf(line, lines, edge);
        const double x = end < edge ? std::clamp(end - width, 0.0, std::max(line.x, 0.0)) : line.x;
        if (const double room = end - x; room > 0 && width > room)
            font.setPointSizeF(font.pointSizeF() * room / width);
        painter.setFont(font);
        painter.setPen(colourOf(*line.look));
        const double ascent = QFontMetricsF(font, painter.device()).ascent();
        painter.drawText(QPointF(origin + x, origin + line.y) * dots + QPointF(0, ascent), line.text);
    }
}

}
