#include "challenge/paper/figures.h"

#include "platform/text/numbers.h"
#include "racedata/ranking/ranking.h"

namespace challenge {

QString pointsText(double points)
{
    return points == int(points) ? QString::number(int(points)) : platform::decimalText(points);
}

QString fraction(int thousandths)
{
    return QString::number(thousandths).rightJustified(3, u'0');
}

QString gapText(const QString& firstTime, const QString& laterTime)
{
    return racedata::Gap::between(firstTime, laterTime).text;
}

QString countersText(QStringView counters)
{
    QString text;
    for (qsizetype at = 0; at < counters.size(); at += 2)
        text.append(counters.mid(at, 2)).append(u' ');
    text.chop(1);
    return text;
}

int lastPlace(int ultimaClas)
{
    return ultimaClas == noPlace ? 0 : ultimaClas;
}

}
