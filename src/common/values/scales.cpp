#include "common/values/scales.h"

#include <algorithm>

namespace common {

namespace {
constexpr int nameWidth = 33;
constexpr int climbWidth = 2;

QString digits(qsizetype number, int count)
{
    return QString::number(number).rightJustified(count, u'0').right(count);
}
}

PointsScale PointsScale::parse(const QString& text)
{
    PointsScale scale;
    const int places = text.left(3).toInt();
    for (int place = 0; place < places && 3 + place * 2 < text.size(); ++place)
        scale.points.push_back(text.mid(3 + place * 2, 2).trimmed().toInt());
    return scale;
}

QString PointsScale::text() const
{
    QString result = digits(qsizetype(points.size()), 3);
    for (const int value : points)
        result += digits(std::clamp(value, 0, 99), 2);
    return result;
}

int PointsScale::of(int place) const
{
    return place >= 1 && place <= int(points.size()) ? points[size_t(place - 1)] : 0;
}

PassList PassList::parse(const QString& text, Kind kind)
{
    PassList list;
    const int width = nameWidth + (kind == Kind::mountain ? climbWidth : 0);
    const int count = std::clamp(text.left(2).toInt(), 0, most);
    for (int i = 0; i < count; ++i) {
        const QString slot = text.mid(2 + i * width, width);
        list.passes.push_back({slot.left(nameWidth).trimmed(), slot.mid(nameWidth).trimmed()});
    }
    return list;
}

QString PassList::text(Kind kind) const
{
    if (passes.empty())
        return {};
    QString result = digits(qsizetype(passes.size()), 2);
    for (const Pass& pass : passes) {
        result += pass.name.leftJustified(nameWidth, u' ', true);
        if (kind == Kind::mountain)
            result += pass.climb.leftJustified(climbWidth, u' ', true);
    }
    return result;
}

}
