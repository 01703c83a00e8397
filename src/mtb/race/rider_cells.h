#pragma once
#include "common/values/times.h"
#include "mtb/race/field.h"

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

/// Nothing for a rider without a time.
inline QString time(const Rider& rider)
{
    return rider.tempsTotal == common::noTime ? QString() : rider.tempsTotal;
}

inline QString thousandths(const Rider& rider)
{
    return time(rider).isEmpty() ? QString() : QString::number(rider.centesimesTotals).rightJustified(3, u'0');
}

}
