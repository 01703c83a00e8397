#include "platform/ui/controls/picture_view.h"

#include "platform/files/paths.h"

namespace platform {

PictureView::PictureView(const QString& name, QSize room)
{
    setObjectName(name);
    setFixedSize(room);
    setAlignment(Qt::AlignCenter);
}

bool PictureView::showFile(const QString& path)
{
    QPixmap picture(realPath(path));
    if (picture.width() > width() || picture.height() > height())
        picture = picture.scaled(size(), Qt::KeepAspectRatio, Qt::SmoothTransformation);
    setPixmap(picture);
    return !picture.isNull();
}

}
