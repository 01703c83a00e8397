#include "shell/ui/main/welcome.h"

#include "platform/files/paths.h"
#include "platform/ui/windows/raised_title.h"
#include "shell/texts.h"

#include <QImageReader>
#include <QPainter>
#include <QTimer>

namespace shell {

Welcome::Welcome(QString picture, QString title)
    : path_(std::move(picture))
    , title_(std::move(title))
{
}

void Welcome::load()
{
    QImageReader reader(platform::realPath(path_));
    reader.setScaledSize(reader.size() / 2);
    picture_ = QPixmap::fromImageReader(&reader);
    update();
}

void Welcome::paintEvent(QPaintEvent*)
{
    // The window is there before its picture.
    if (!asked_)
        QTimer::singleShot(0, this, [this] { load(); });
    asked_ = true;
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    if (!picture_.isNull()) {
        // Fills the place and keeps the riders, who are at its lower right.
        const QSize whole = picture_.size().scaled(size(), Qt::KeepAspectRatioByExpanding);
        painter.drawPixmap(QRect(QPoint(width() - whole.width(), height() - whole.height()), whole), picture_);
    }
    platform::escriuTitol3D(painter, QPoint(width() / 2, 96), title_, {.size = 27, .face = QColor(128, 0, 0)});
    QFont font = painter.font();
    font.setPointSize(13);
    painter.setFont(font);
    painter.setPen(QColor("#4A5563"));
    painter.drawText(
        rect().adjusted(24, 24, -24, -24), Qt::AlignHCenter | Qt::AlignTop | Qt::TextWordWrap, text::chooseARace);
}

}
