#include "printing/ui/page_painter.h"

#include "platform/failure.h"
#include "platform/paths.h"
#include "platform/texts.h"

#include <QFontMetricsF>
#include <QPagedPaintDevice>
#include <QPainter>

namespace printing {

namespace {

constexpr double millimetresInInch = 25.4;

QFont fontOf(const PrintedLine& line, bool bold)
{
    QFont font;
    font.setFamilies(
        line.heading ? QStringList{"Liberation Sans", "Arial"} : QStringList{"Liberation Mono", "Courier New"});
    font.setStyleHint(line.heading ? QFont::SansSerif : QFont::Monospace);
    font.setPointSizeF(line.size);
    font.setBold(bold);
    // Columns stay aligned only when every sign keeps its exact width.
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setKerning(false);
    return font;
}

}

PagePainter::PagePainter(const common::Folders& folders, const PrintSettings& settings)
    : bold_(settings.bold)
    , pictures_{
          pictureOf(pagePicture(folders, PagePlace::header, settings.header), PagePlace::header, settings.landscape),
          pictureOf(pagePicture(folders, PagePlace::footer, settings.footer), PagePlace::footer, settings.landscape)}
{
}

PagePainter::Picture PagePainter::pictureOf(const QString& path, PagePlace place, bool landscape)
{
    const QImage image = path.isEmpty() ? QImage() : QImage(platform::realPath(path));
    if (image.isNull())
        return {};
    return {image, pictureArea(place, ownSizeOf(image), landscape)};
}

void PagePainter::paint(QPainter& painter, const Page& page) const
{
    painter.setPen(Qt::black);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    const double dots = painter.device()->logicalDpiX() / millimetresInInch;
    for (const Picture& picture : pictures_)
        painter.drawImage(QRectF(picture.area.topLeft() * dots, picture.area.size() * dots), picture.image);
    for (const PrintedLine& line : page) {
        const QFont font = fontOf(line, bold_);
        painter.setFont(font);
        const double ascent = QFontMetricsF(font, painter.device()).ascent();
        painter.drawText(line.corner * dots + QPointF(0, ascent), line.text);
    }
}

void PagePainter::paint(QPagedPaintDevice& device, const std::vector<Page>& pages) const
{
    QPainter painter;
    if (!painter.begin(&device))
        throw platform::Failure(text::notPrinted.with(QString()));
    for (const Page& page : pages) {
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
    painter_ = painter;
    page_ = page;
    sheet_ = sheetSize(landscape);
    update();
}

void PagePreview::paintEvent(QPaintEvent*)
{
    if (!painter_)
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
    painter_->paint(painter, page_);
}

}
