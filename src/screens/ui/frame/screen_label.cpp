#include "screens/ui/frame/screen_label.h"

#include <QPainter>

#include <cmath>

namespace screens {

ScreenLabel::ScreenLabel(const QString& name, double height, Qt::Alignment side)
    : height_(height)
    , side_(side)
{
    setObjectName(name);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void ScreenLabel::setLine(const Line& line)
{
    if (line == line_)
        return;
    const bool grows = isTight_ && widthOf(line, 1) != widthOf(line_, 1);
    line_ = line;
    if (grows)
        updateGeometry();
    update();
}

QString ScreenLabel::text() const
{
    QString all;
    for (const Words& words : line_)
        all += words.text;
    return all;
}

void ScreenLabel::setTight()
{
    isTight_ = true;
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

QSize ScreenLabel::sizeHint() const
{
    const double scale = scaleOf(*this);
    return {isTight_ ? int(std::ceil(widthOf(line_, scale))) : 1, int(height_ * scale)};
}

QSize ScreenLabel::minimumSizeHint() const
{
    return {1, sizeHint().height()};
}

void ScreenLabel::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    draw(painter, rect(), side_, line_, scaleOf(*this));
}

}
