#include "common/race/race_clock.h"

#include "platform/files/files.h"
#include "platform/text/numbers.h"

#include <cmath>

namespace common {

namespace {

// The file counts the instant in microseconds, and the reading in 10^-12 hours.
constexpr double instantUnits = 1000;
constexpr double readingUnits = 1e12 / 3'600'000;

constexpr RaceTime furthestAhead = RaceTime::ofSeconds(3600);

RaceTime withinADay(RaceTime time)
{
    const qint64 day = wholeDay.thousandths();
    return RaceTime((time.thousandths() % day + day) % day);
}

QString lineOf(qint64 number)
{
    return (number < 0 ? "" : " ") + QString::number(number) + u' ';
}

}

RaceTime shortestWay(RaceTime from, RaceTime to)
{
    constexpr RaceTime half(wholeDay.thousandths() / 2);
    const RaceTime way = to - from;
    return way > half ? way - wholeDay : way < RaceTime() - half ? way + wholeDay : way;
}

RaceTime ClockStart::readingAt(RaceTime timeOfDay) const
{
    return reading + withinADay(timeOfDay - instant);
}

RaceTime ClockStart::zeroHour() const
{
    return withinADay(instant - reading);
}

std::optional<ClockStart> ClockStart::read(const QString& path)
{
    const QStringList lines = platform::linesIn(path);
    const double instant = platform::leadingNumber(lines.value(0));
    if (instant == 0)
        return {};
    return ClockStart{RaceTime(std::llround(instant / instantUnits)),
        RaceTime(std::llround(platform::leadingNumber(lines.value(1)) / readingUnits)), lines.value(2).trimmed()};
}

void ClockStart::write(const QString& path) const
{
    // 0 would say "stopped", so a start at midnight is one microsecond late.
    const qint64 microseconds = std::max<qint64>(withinADay(instant).thousandths() * 1000, 1);
    platform::writeLines(path, {lineOf(microseconds), lineOf(reading.thousandths() * 2'500'000 / 9), hour});
}

void ClockStart::writeStopped(const QString& path, int hourWidth)
{
    platform::writeLines(path, {lineOf(0), lineOf(0), QString(hourWidth, u' ')});
}

RaceClock::RaceClock(QString path, const platform::Clock& clock)
    : path_(std::move(path))
    , clock_(&clock)
{
    if (const auto start = path_.isEmpty() ? std::nullopt : ClockStart::read(path_))
        runFrom(*start, start->readingAt(timeOfDay()));
}

std::optional<RaceTime> RaceClock::reading() const
{
    if (!started_)
        return {};
    return RaceTime(clock_->steady().count()) + lead_;
}

std::optional<RaceTime> RaceClock::readingAt(RaceTime timeOfDay) const
{
    if (!started_)
        return {};
    const RaceTime latest = *reading() + furthestAhead;
    return latest - withinADay(latest - started_->readingAt(timeOfDay));
}

void RaceClock::start(const ClockStart& start)
{
    if (!path_.isEmpty())
        start.write(path_);
    const RaceTime since = withinADay(timeOfDay() - start.instant + longestCountdown) - longestCountdown;
    runFrom(start, start.reading + since);
}

void RaceClock::stop(int hourWidth)
{
    if (!path_.isEmpty())
        ClockStart::writeStopped(path_, hourWidth);
    started_.reset();
}

void RaceClock::runFrom(const ClockStart& start, RaceTime reading)
{
    started_ = start;
    lead_ = reading - RaceTime(clock_->steady().count());
}

}
