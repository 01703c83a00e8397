#pragma once
#include <QColor>
#include <QString>

#include <vector>

class QPainter;
class QRectF;
class QWidget;

/// Words on a public screen. Sizes are pixels of a stage of 1920 x 1080 and grow and shrink with it; all digits have
/// one width, so that nothing moves while a clock runs.
namespace screens {

struct Words {
    QString text;
    double size;
    QColor colour;
    bool bold = false;

    bool operator==(const Words&) const = default;
};
/// Side by side on one base line.
using Line = std::vector<Words>;

/// By how much sizes are to be multiplied at this widget.
double scaleOf(const QWidget& widget);

double widthOf(const Line& line, double scale);
constexpr double narrowest = 0.78;
/// Too long a line is narrowed, at most to that, and then cut at its end. Lines of several sizes stand on one base line
/// when they name the same `largest` size.
void draw(
    QPainter& painter, const QRectF& place, Qt::Alignment side, const Line& line, double scale, double largest = 0);

/// The colours of a list or panel.
struct Colours {
    QColor ground;
    QColor stripe; ///< of every second row
    QColor text;
    QColor quiet;

    bool operator==(const Colours&) const = default;
};
namespace colours {
inline const Colours night{"#081633", "#1B2F5E", "#FFFFFF", "#B4C3E6"}; ///< of the stage itself
inline const Colours navy{"#12306B", "#1B3C7F", "#FFFFFF", "#B4C3E6"};
inline const Colours maroon{"#400000", "#5A1010", "#FFFFFF", "#E6BEBE"};
inline const Colours pale{"#FCFFC8", "#EFF2BC", "#12306B", "#4A5563"};
inline const Colours gold{"#FFD54A", "#FFD54A", "#081633", "#5C4A10"}; ///< the leader
inline const Colours running{"#FDFF82", "#FDFF82", "#081633", "#5C5C20"}; ///< a time that still runs
inline const Colours late{"#A01010", "#A01010", "#FFFFFF", "#F0C0C0"}; ///< one that is over the leader's
}

/// "Basagoitia, Iker": the surname is bold.
Line nameLine(const QString& name, double size, const Colours& colours);
/// "00:24:31" and "18": hours that are not there yet are quiet, the fraction is small, behind a point.
Line timeLine(const QString& time, const QString& fraction, double size, const Colours& colours);

}
