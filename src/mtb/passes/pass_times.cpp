#include "mtb/passes/pass_times.h"

namespace mtb {

using common::RaceTime;

namespace {

// A mark has five letters, enough for a week. Those of the upper half are from before the start.
constexpr int baseOfMarks = 36;
constexpr qint64 allMarks = 36 * 36 * 36 * 36 * 36;

/// In a pack the time is that of its first rider, who may be far ahead.
bool isWithin(RaceTime span, std::optional<RaceTime> time, const DadesPas& earlier)
{
    const auto isNear
        = [&](std::optional<RaceTime> before) { return time && before && (*time - *before).magnitude() < span; };
    return isNear(seenAt(earlier)) || isNear(ownTimeOf(earlier));
}

}

QString markOf(RaceTime time)
{
    const qint64 hundredths = time.thousandths() / 10;
    // 0 stands in an emptied place, so a pass at the start itself is a hundredth late.
    return QString::number(hundredths == 0 ? 1 : (hundredths + allMarks) % allMarks, baseOfMarks);
}

std::optional<RaceTime> ownTimeOf(const DadesPas& pass)
{
    bool isMark = false;
    const qint64 hundredths = pass.Reserva.toLongLong(&isMark, baseOfMarks);
    if (!isMark || hundredths <= 0)
        return {};
    return RaceTime((hundredths < allMarks / 2 ? hundredths : hundredths - allMarks) * 10);
}

bool isOfFormerStart(const DadesPas& pass)
{
    const auto time = ownTimeOf(pass);
    return time && time->isNegative();
}

std::optional<RaceTime> seenAt(const DadesPas& pass)
{
    const auto time = pass.time();
    return time ? time : ownTimeOf(pass);
}

bool cameLater(const DadesPas& pass, const DadesPas& other)
{
    const auto time = seenAt(pass), before = seenAt(other);
    const auto ownTimeBefore = ownTimeOf(other);
    return before && (time > before || (time == before && ownTimeBefore && ownTimeOf(pass) > ownTimeBefore));
}

bool isSameCrossing(std::optional<RaceTime> time, const DadesPas& earlier)
{
    return isWithin(RaceTime::ofSeconds(5), time, earlier);
}

bool isOnMatSince(std::optional<RaceTime> time, const DadesPas& earlier)
{
    return isWithin(longestOnMat, time, earlier);
}

bool isTooSoon(const ShortestLap& shortest, std::optional<RaceTime> time, const DadesPas& earlier)
{
    // With a single entry laps are also typed from paper, faster than anybody rides.
    if (!shortest.options().singleEntry && isSameCrossing(time, earlier))
        return true;
    const auto before = seenAt(earlier);
    return time && before && shortest.options().tempsMinimVolta > RaceTime()
        && !shortest.isLapBetween(before->cutTo(1000), time->cutTo(1000), earlier.Dorsal);
}

QString gapText(const DadesPas& pass, const DadesPas* reference)
{
    const auto time = pass.time();
    if (!time)
        return {};
    const RaceTime gap = reference ? time->cutTo(1000) - reference->time()->cutTo(1000) : RaceTime();
    const qint64 seconds = std::max<qint64>(gap.seconds(), 0);
    return QString("%1:%2").arg(seconds / 60, 2, 10, QChar(u'0')).arg(seconds % 60, 2, 10, QChar(u'0'));
}

}
