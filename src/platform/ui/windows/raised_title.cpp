#include "platform/ui/windows/raised_title.h"

#include <QFontMetrics>
#include <QPainter>

namespace platform {

void escriuTitol3D(QPainter& painter, QPoint top, const QString& title, const RaisedStyle& style)
{
    QFont font = painter.font();
    font.setPointSize(style.size);
    font.setBold(true);
    painter.save();
    painter.setFont(font);
    const QFontMetrics metrics(font);
    const QPoint start = top + QPoint(-metrics.horizontalAdvance(title) / 2, metrics.ascent());
    painter.setPen(style.outline);
    for (int right = -1; right <= 1; ++right)
        for (int down = -1; down <= 1; ++down)
            painter.drawText(start + style.relief + QPoint(right, down) * style.thickness, title);
    painter.setPen(style.face);
    painter.drawText(start, title);
    painter.restore();
}

}
