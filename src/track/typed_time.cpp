#include "track/typed_time.h"

#include "racedata/timing/time_text.h"
#include "track/texts.h"

namespace track {

namespace {

QString exampleOfTime(qsizetype fraction)
{
    return fraction == 0 ? "00:12:30" : QString("00:00:10:698").left(9 + fraction);
}

}

QString faultOfTime(const QString& typed, qsizetype fraction)
{
    const QStringList parts = typed.split(u':');
    const qsizetype figures = parts.value(3).size();
    if (!typed.startsWith(u'0') || parts.value(2).size() != 2 || (figures != 0 && figures != fraction))
        return text::trackTimeLacksFigures.with(typed, exampleOfTime(fraction));
    return racedata::timeOfText(typed) ? QString() : text::notATrackTime.with(typed);
}

}
