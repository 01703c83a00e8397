#include "screens/ui/frame/type.h"

#include "screens/ui/frame/stage.h"

#include <QFontMetricsF>
#include <QPainter>

#include <algorithm>

namespace screens {

namespace {

constexpr double smallType = 0.66;

QFont typeOf(const Words& words, double scale)
{
    QFont type;
    type.setPixelSize(std::max(1, int(words.size * scale + 0.5)));
    type.setBold(words.bold);
    type.setKerning(false);
    return type;
}

double lengthOf(const Words& words, double scale)
{
    return QFontMetricsF(typeOf(words, scale)).horizontalAdvance(words.text);
}

QString cutText(const Words& words, double width, double scale)
{
    return QFontMetricsF(typeOf(words, scale)).elidedText(words.text, Qt::ElideRight, width);
}

/// "Vidal," and " Oriol", where too little room is left for the first name: a long surname is cut before the initial.
bool cutToInitial(Line& line, double width, double scale)
{
    if (line.size() != 2 || !line[0].text.endsWith(u','))
        return false;
    Words initial = line[1];
    initial.text = initial.text.left(2) + u'…';
    if (lengthOf(line[0], scale) + lengthOf(initial, scale) <= width)
        return false;
    initial.text.back() = u'.';
    line[0].text = cutText(line[0], width - lengthOf(initial, scale), scale);
    line[1] = initial;
    return true;
}

/// From the end, until it fits: of the last words first.
Line cutTo(Line line, double width, double scale)
{
    if (cutToInitial(line, width, scale))
        return line;
    while (!line.empty() && widthOf(line, scale) > width) {
        Words& last = line.back();
        const double before = widthOf({line.begin(), line.end() - 1}, scale);
        last.text = cutText(last, width - before, scale);
        if (widthOf(line, scale) <= width && !last.text.isEmpty())
            break;
        line.pop_back();
    }
    return line;
}

}

double scaleOf(const QWidget& widget)
{
    for (const QWidget* around = &widget; around; around = around->parentWidget())
        if (const auto* stage = dynamic_cast<const Stage*>(around))
            return stage->scale();
    return 1;
}

double widthOf(const Line& line, double scale)
{
    double width = 0;
    for (const Words& words : line)
        width += lengthOf(words, scale);
    return width;
}

void draw(QPainter& painter, const QRectF& place, Qt::Alignment side, const Line& line, double scale, double largest)
{
    if (line.empty() || place.width() <= 0)
        return;
    const double length = widthOf(line, scale);
    const double narrowed = length > place.width() ? std::max(narrowest, place.width() / length) : 1;
    const Line whole = length * narrowed > place.width() + 0.5 ? cutTo(line, place.width() / narrowed, scale) : line;
    const double spare = place.width() - widthOf(whole, scale) * narrowed;
    const double left = side & Qt::AlignRight ? spare : side & Qt::AlignHCenter ? spare / 2 : 0;

    for (const Words& words : line)
        largest = std::max(largest, words.size);
    const double capitals = QFontMetricsF(typeOf({{}, largest, {}}, scale)).capHeight();
    painter.save();
    painter.translate(place.left() + left, place.center().y() + capitals / 2);
    painter.scale(narrowed, 1);
    double at = 0;
    for (const Words& words : whole) {
        painter.setFont(typeOf(words, scale));
        painter.setPen(words.colour);
        painter.drawText(QPointF(at, 0), words.text);
        at += lengthOf(words, scale);
    }
    painter.restore();
}

Line nameLine(const QString& name, double size, const Colours& colours)
{
    const qsizetype end = name.indexOf(u',') + 1;
    if (end == 0)
        return {{name, size, colours.text, true}};
    return {{name.left(end), size, colours.text, true}, {name.mid(end), size, colours.text}};
}

Line timeLine(const QString& time, const QString& fraction, double size, const Colours& colours)
{
    const qsizetype quiet = time.startsWith(u"00:") ? 3 : 0;
    Line line;
    if (quiet)
        line.push_back({time.left(quiet), size, colours.quiet});
    line.push_back({time.mid(quiet), size, colours.text, true});
    if (!fraction.isEmpty())
        line.push_back({u'.' + fraction, size * smallType, colours.text});
    return line;
}

}
