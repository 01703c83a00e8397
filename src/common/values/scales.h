#pragma once
#include <QString>
#include <QStringList>

#include <vector>

namespace common {

/// The points of the first places, as a race record holds them: `003100806` gives three
/// places 10, 8 and 6 points.
struct PointsScale {
    std::vector<int> points;

    static PointsScale parse(const QString& text);
    QString text() const;
    /// 0 for places that the scale does not reach; places count from 1.
    int of(int place) const;
    bool operator==(const PointsScale&) const = default;
};

/// The passes of a special classification, as a race record holds them: their number in two
/// digits, then a name of 33 letters for each, in the mountains with its climb category
/// ("FC", "1ª" ... "4ª") in two more.
struct PassList {
    struct Pass {
        QString name;
        QString climb;
        bool operator==(const Pass&) const = default;
    };
    enum class Kind { plain, mountain };
    static constexpr int most = 8;

    std::vector<Pass> passes;

    static PassList parse(const QString& text, Kind kind);
    QString text(Kind kind) const;
    bool operator==(const PassList&) const = default;
};

}
