#pragma once
#include "common/values/times.h"

#include <QDateTime>

namespace tools {

/// When it was this time of day last: today, or yesterday if today's is still to come.
inline QDateTime lastOccurrence(common::RaceTime hour, const QDateTime& now)
{
    const QDateTime today(now.date(), QTime(0, 0).addMSecs(int(hour.thousandths() % common::wholeDay.thousandths())));
    return today <= now ? today : today.addDays(-1);
}

}
