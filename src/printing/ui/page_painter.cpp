#include "printing/ui/page_painter.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/machine/codes.h"
#include "platform/texts.h"
#include "platform/ui/operator/steps.h"

#include <QFontMetricsF>
#include <QPagedPaintDevice>
#include <QPainter>

namespace printing {

namespace {

using Style = PrintedLine::Style;

constexpr double millimetresInInch = 25.4;
constexpr double pageLineSize = 11;
constexpr double leastPageLineSize = 8;
constexpr double pageNumberSize = 10;
const QColor navy(0x12306B);
const QColor grey(0x3A4552);
const QColor hairline(0xB9C1CB);

enum class Face { fixedPitch, sans };

QFont fontOf(Face face, double size, bool bold)
{
    QFont font;
    font.setFamilies(
        face == Face::sans ? QStringList{"Liberation Sans", "Arial"} : QStringList{"Liberation Mono", "Courier New"});
    font.setStyleHint(face == Face::sans ? QFont::SansSerif : QFont::Monospace);
    font.setPointSizeF(size);
    font.setBold(bold);
    // Columns stay aligned only when every character keeps its exact width.
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setKerning(face == Face::sans);
    return font;
}

/// Paints in millimetres on a device of any resolution. A screen gives every character whole dots, which would make
/// lines too long: so type is laid out much larger, and painted smaller.
class Sheet {
public:
    explicit Sheet(QPainter& painter)
        : painter_(painter)
        , dots_(painter.device()->logicalDpiX() / millimetresInInch)
    {
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
    }

    double widthOf(const QString& text, const QFont& font) const
    {
        return metrics(font).horizontalAdvance(text) / (dots_ * larger);
    }
    QString cutTo(double width, const QString& text, const QFont& font, Qt::TextElideMode where) const
    {
        return metrics(font).elidedText(text, where, width * dots_ * larger);
    }

    /// From the left of the area, in its middle. Gives where the text ends.
    double write(const QRectF& area, const QString& text, const QFont& font, const QColor& ink)
    {
        painter_.save();
        painter_.translate(QPointF(area.left(), area.center().y()) * dots_);
        painter_.scale(1 / larger, 1 / larger);
        painter_.setFont(enlarged(font));
        painter_.setPen(ink);
        painter_.drawText(QPointF(0, metrics(font).capHeight() / 2), text);
        painter_.restore();
        return area.left() + widthOf(text, font);
    }

    void rule(const QRectF& area, double y, double points, const QColor& ink)
    {
        const double thickness = points * millimetresInInch / 72;
        painter_.fillRect(inDots({area.left(), y - thickness / 2, area.width(), thickness}), ink);
    }

    void draw(const QRectF& area, const QImage& image) { painter_.drawImage(inDots(area), image); }

private:
    static constexpr double larger = 16;

    static QFont enlarged(QFont font)
    {
        font.setPointSizeF(font.pointSizeF() * larger);
        return font;
    }
    QFontMetricsF metrics(const QFont& font) const { return QFontMetricsF(enlarged(font), painter_.device()); }
    QRectF inDots(const QRectF& area) const { return {area.topLeft() * dots_, area.size() * dots_}; }

    QPainter& painter_;
    const double dots_;
};

/// A long line is set smaller. What does not fit even so is cut from the subject, then from the middle of the list's
/// name, which may end with the race: never date or number.
void paintPageLine(Sheet& sheet, const PageLine& line)
{
    constexpr double beforeNumber = 4;
    const QString dot = "  ·  ";
    const QFont small = fontOf(Face::sans, pageNumberSize, false);

    QRectF area = line.area;
    area.setLeft(line.area.right() - sheet.widthOf(line.number, small));
    sheet.write(area, line.number, small, grey);

    const double room = area.left() - beforeNumber - line.area.left();
    const bool both = !line.subject.isEmpty() && !line.details.isEmpty();
    const QString allDetails = (both ? dot : QString()) + line.details.join(dot);
    const double width = sheet.widthOf(line.subject, fontOf(Face::sans, pageLineSize, true))
        + sheet.widthOf(allDetails, fontOf(Face::sans, pageLineSize, false));
    const double size = std::clamp(pageLineSize * (room - 0.5) / width, leastPageLineSize, pageLineSize);
    const QFont bold = fontOf(Face::sans, size, true);
    const QFont plain = fontOf(Face::sans, size, false);
    const QString details
        = sheet.cutTo(room - std::min(sheet.widthOf(line.subject, bold), room / 4), allDetails, plain, Qt::ElideMiddle);
    const double roomOfSubject = room - sheet.widthOf(details, plain) + 0.1;
    area.setLeft(sheet.write(line.area, sheet.cutTo(roomOfSubject, line.subject, bold, Qt::ElideRight), bold, navy));
    sheet.write(area, details, plain, Qt::black);
    sheet.rule(line.area, line.area.bottom(), 0.4, hairline);
}

/// Where two reports stand beside each other, the rules of each are hyphens in rows of both.
void paintRow(Sheet& sheet, const PrintedLine& line, const QFont& font)
{
    constexpr int leastOfRule = 10;
    const QString hyphens(leastOfRule, u'-');
    const double character = line.size * characterWidth * millimetresInPoint;
    QString text = line.text;
    for (qsizetype start = text.indexOf(hyphens); start >= 0; start = text.indexOf(hyphens)) {
        qsizetype end = start;
        for (; end < text.size() && text[end] == u'-'; ++end)
            text[end] = u' ';
        const QRectF part(line.area.left() + double(start) * character, line.area.top(),
            double(end - start) * character, line.area.height());
        sheet.rule(part, part.center().y(), 0.6, navy);
    }
    sheet.write(line.area, text, font, Qt::black);
}

void paintLine(Sheet& sheet, const PrintedLine& line, bool boldRows)
{
    if (line.style == Style::rule) {
        sheet.rule(line.area, line.area.center().y(), 0.6, navy);
    } else if (line.style == Style::heading) {
        const double width = sheet.widthOf(line.text, fontOf(Face::sans, line.size, true));
        const double size = width > line.area.width() ? line.size * line.area.width() / width : line.size;
        sheet.write(line.area, line.text, fontOf(Face::sans, size, true), navy);
    } else {
        paintRow(sheet, line, fontOf(Face::fixedPitch, line.size, boldRows || line.style == Style::columnTitles));
    }
}

void paintText(Sheet& sheet, const PlacedText& text)
{
    QFont font = fontOf(Face::fixedPitch, text.size, text.bold);
    font.setUnderline(text.underlined);
    sheet.write(text.area, text.text, font, Qt::black);
}

}

QImage pictureAt(const QString& path)
{
    return path.isEmpty() ? QImage() : QImage(platform::realPath(path));
}

PagePainter::PagePainter(const common::Folders& folders, const PrintSettings& settings)
    : bold_(settings.bold)
    , landscape_(settings.landscape)
    , header_(pictureAt(pagePicture(folders, PagePlace::header, settings.header)))
    , footer_(pictureAt(pagePicture(folders, PagePlace::footer, settings.footer)))
{
}

void PagePainter::paint(QPainter& painter, const Page& page) const
{
    Sheet sheet(painter);
    for (const PagePlace place : {PagePlace::header, PagePlace::footer})
        if (const QImage& picture = place == PagePlace::header ? header_ : footer_; !picture.isNull())
            sheet.draw(pictureArea(place, picture.size(), landscape_, page.margin), picture);
    paintPageLine(sheet, page.head);
    for (const PrintedLine& line : page.lines)
        paintLine(sheet, line, bold_);
    for (const PlacedText& text : page.texts)
        paintText(sheet, text);
    for (const PrintedCode& code : page.codes) {
        constexpr int sharp = 12; // enlarged beforehand, so that smoothing does not blur the bars
        const QImage bars = platform::barCode(code.content);
        sheet.draw(code.area, bars.scaled(bars.width() * sharp, sharp));
    }
}

void PagePainter::paint(QPagedPaintDevice& device, const std::vector<Page>& pages, QWidget* window) const
{
    platform::Steps steps(window, int(pages.size()));
    QPainter painter;
    if (!painter.begin(&device))
        throw platform::Failure(text::notPrinted.with(QString()));
    for (const Page& page : pages) {
        steps.next();
        if (&page != &pages.front())
            device.newPage();
        paint(painter, page);
    }
}

PagePreview::PagePreview(const QString& name)
{
    setObjectName(name);
    setMinimumSize(300, 300);
}

void PagePreview::showPage(const PagePainter& painter, const Page& page, bool landscape)
{
    showSheet(landscape, [painter, page](QPainter& device) { painter.paint(device, page); });
}

void PagePreview::showSheet(bool landscape, std::function<void(QPainter&)> paint)
{
    paint_ = std::move(paint);
    sheet_ = sheetSize(landscape);
    update();
}

void PagePreview::paintEvent(QPaintEvent*)
{
    if (!paint_)
        return;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QSizeF whole = sheet_ * (logicalDpiX() / millimetresInInch);
    const double scale = std::min((width() - 2) / whole.width(), (height() - 2) / whole.height());
    painter.translate((width() - whole.width() * scale) / 2, (height() - whole.height() * scale) / 2);
    painter.scale(scale, scale);
    painter.setPen(QPen(QColor("#B9C1CB"), 1 / scale));
    painter.setBrush(Qt::white);
    painter.drawRect(QRectF({0, 0}, whole));
    painter.setClipRect(QRectF({0, 0}, whole));
    paint_(painter);
}

}
