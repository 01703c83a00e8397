#pragma once
#include <QString>

#include <algorithm>

/// How often somebody came first, second, third ..., in two digits each: the greater text wins the countback.
namespace racedata {

inline QString noPlaces(int places)
{
    return QString(2 * places, u'0');
}

inline int timesPlaced(QStringView counters, int place)
{
    return counters.size() < 2 * place ? 0 : counters.mid(2 * place - 2, 2).toInt();
}

/// Places beyond those that are counted change nothing.
inline void countPlace(QString& counters, int place, int times = 1)
{
    if (place < 1 || counters.size() < 2 * place)
        return;
    const int count = std::min(99, timesPlaced(counters, place) + times);
    counters[2 * place - 2] = QChar(u'0' + count / 10);
    counters[2 * place - 1] = QChar(u'0' + count % 10);
}

}
