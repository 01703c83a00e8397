#pragma once
#include "mtb/race/field.h"
#include "screens/display/looks.h"

/// What a list shows of a rider, on the console as on the screens.
namespace mtb::cells {

/// Nothing for 0.
inline QString number(int number)
{
    return number != 0 ? QString::number(number) : QString();
}

template <int Rider::*Member>
QString figure(const Rider& rider)
{
    return number(rider.*Member);
}

template <QString Rider::*Member>
QString words(const Rider& rider)
{
    return rider.*Member;
}

inline QString thousandths(const Rider& rider)
{
    return screens::shownTotal(rider).isEmpty() ? QString()
                                                : QString::number(rider.centesimesTotals).rightJustified(3, u'0');
}

}
