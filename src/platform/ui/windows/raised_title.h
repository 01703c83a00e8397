#pragma once
#include <QColor>
#include <QPoint>
#include <QString>

class QPainter;

namespace platform {

struct RaisedStyle {
    int size = 27; ///< points
    QColor face = QColor(0, 0, 192);
    QColor outline = QColor(192, 192, 192);
    int thickness = 1; ///< of the outline, pixels
    QPoint relief = QPoint(3, 1); ///< where the outline stands behind the face
};

/// Writes a title in raised letters, its middle at `top`.
void escriuTitol3D(QPainter& painter, QPoint top, const QString& title, const RaisedStyle& style);

}
