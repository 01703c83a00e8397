#include "tools/calculator/time_calculations.h"

#include <cmath>

namespace tools {

using common::RaceTime;

std::optional<RaceTime> decimalMil(const QString& typed)
{
    const int minutes = typed.mid(3, 2).toInt(), seconds = typed.mid(6, 2).toInt();
    if (minutes > 59 || seconds > 59)
        return {};
    return RaceTime::ofSeconds((typed.left(2).toInt() * 60 + minutes) * 60 + seconds)
        + RaceTime(typed.mid(9).leftJustified(3, u'0').toInt());
}

QString averageSpeed(RaceTime time, std::optional<double> kilometres)
{
    constexpr double thousandthsOfHour = 3'600'000;
    if (!kilometres || time == RaceTime())
        return {};
    return QString::number(*kilometres * thousandthsOfHour / double(time.thousandths()), 'f', 2);
}

TimeLimit timeLimit(RaceTime winner, double percent, bool inThousandths)
{
    const auto rounded = [](double thousandths, int unit) { // halves to the even one
        return RaceTime(qint64(std::nearbyint(thousandths / unit)) * unit);
    };
    const double margin = double(winner.thousandths()) * percent / 100;
    return {rounded(margin, 1000), rounded(double(winner.thousandths()) + margin, inThousandths ? 1 : 1000)};
}

}
