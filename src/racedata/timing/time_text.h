#pragma once
#include "common/values/times.h"

namespace racedata {

/// A time as a column holds it: "hh:mm:ss" with its thousandths apart or, on the track, with ":cc" or ":mmm" in the
/// text. Nothing for any other text, such as "xx:xx:xx:xxx".
inline std::optional<common::RaceTime> timeOfText(const QString& text, int thousandths = 0)
{
    if (text.isEmpty())
        return {};
    const bool hasFraction = text.count(u':') == 3;
    const bool inHundredths = hasFraction && text.size() - text.lastIndexOf(u':') == 3;
    const auto time = common::RaceTime::parse(inHundredths ? text + u'0' : text);
    return time && !hasFraction ? *time + common::RaceTime(thousandths) : time;
}

/// "hh:mm:ss:mmm"; empty without a time.
inline QString textOfTime(std::optional<common::RaceTime> time)
{
    return time ? time->textWithThousandths() : QString();
}

}
