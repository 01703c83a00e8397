#include "screens/ui/frame/screen_picture.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "screens/shown_pictures.h"
#include "screens/ui/frame/type.h"

#include <QDateTime>
#include <QFileInfo>
#include <QPainter>

namespace screens {

ScreenPicture::ScreenPicture(const QString& name, double height)
    : height_(height)
{
    setObjectName(name);
    setSizePolicy(QSizePolicy::Expanding, height > 0 ? QSizePolicy::Fixed : QSizePolicy::Expanding);
}

bool ScreenPicture::showFile(const QString& path)
{
    const QFileInfo file(platform::realPath(path));
    const QString stamp = path + file.lastModified().toString(Qt::ISODateWithMs);
    if (stamp == stamp_ && !picture_.isNull())
        return file.exists();
    QPixmap picture;
    try {
        picture = QPixmap::fromImage(readPicture(path));
    } catch (const platform::Failure&) {
        return false; // half copied, or its drive is gone
    }
    if (picture.isNull())
        return false;
    stamp_ = stamp;
    picture_ = picture;
    scaled_ = {};
    update();
    return true;
}

QSize ScreenPicture::sizeHint() const
{
    return {1, int(height_ * scaleOf(*this))};
}

void ScreenPicture::paintEvent(QPaintEvent*)
{
    if (picture_.isNull())
        return;
    const QSize size = picture_.size().scaled(this->size() * devicePixelRatio(), Qt::KeepAspectRatio);
    if (scaled_.size() != size) {
        scaled_ = picture_.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        scaled_.setDevicePixelRatio(devicePixelRatio());
    }
    const QSizeF shown = scaled_.deviceIndependentSize();
    QPainter(this).drawPixmap(QPointF((width() - shown.width()) / 2, (height() - shown.height()) / 2), scaled_);
}

}
