#include "tools/start_clock/start_clock.h"

#include "tools/last_occurrence.h"
#include "tools/texts.h"

namespace tools {

using common::RaceTime;

namespace {

constexpr RaceTime startStands = RaceTime::ofSeconds(3);
constexpr int beepingSeconds = 5;

}

StartClock::StartClock(StartFiles files)
    : files_(std::move(files))
{
    // Somebody without a start time goes with the rider before him, and holds nobody up.
    RaceTime start;
    for (const auto& each : files_.taulaSortida)
        starts_.push_back(start = RaceTime::parse(each.tempsSortida).value_or(start));
}

bool StartClock::isUnderWay(const QDateTime& since, const QDateTime& now) const
{
    return since <= now && !starts_.empty() && RaceTime(since.msecsTo(now)) < starts_.back() + startStands;
}

std::optional<QDateTime> StartClock::underWaySince(RaceTime hour, const QDateTime& now) const
{
    const QDateTime last = lastOccurrence(hour, now);
    return isUnderWay(last, now) ? std::optional(last) : std::nullopt;
}

void StartClock::armFor(RaceTime hour, const QDateTime& now)
{
    arm(lastOccurrence(hour, now).addDays(1));
}

void StartClock::arm(const QDateTime& start)
{
    disarm();
    state_ = State::armed;
    tempsInicial_ = start;
}

void StartClock::disarm()
{
    state_ = State::idle;
    seguent_ = 0;
    desfasament_ = {};
}

void StartClock::step(int riders)
{
    if (state_ != State::idle || !rider(riders))
        return;
    seguent_ += riders;
    desfasament_ = starts_[size_t(seguent_)];
}

void StartClock::startNow(const QDateTime& now)
{
    state_ = State::running;
    tempsInicial_ = now;
}

std::optional<StartClock::Sound> StartClock::tempsRavod(const QDateTime& now)
{
    if (state_ == State::armed && now >= tempsInicial_)
        state_ = State::running;
    const int before = seguent_;
    while (state_ == State::running && left() > 0 && starts_[size_t(seguent_)] <= raceTime(now))
        lastCall_ = starts_[size_t(seguent_++)];

    const auto toGo = secondsToGo(now);
    const bool isNewSecond = std::exchange(lastSecondsToGo_, toGo) != toGo;
    if (seguent_ > before)
        return Sound::start;
    if (isNewSecond && toGo && *toGo <= beepingSeconds && !showsStart(now))
        return Sound::beep;
    return {};
}

RaceTime StartClock::raceTime(const QDateTime& now) const
{
    return state_ == State::running ? RaceTime(tempsInicial_.msecsTo(now)) + desfasament_ : desfasament_;
}

/// The first rider may start long after the clock.
std::optional<qint64> StartClock::secondsToGo(const QDateTime& now) const
{
    if (state_ == State::idle || (state_ == State::running && left() == 0))
        return {};
    const RaceTime start = left() > 0 ? starts_[size_t(seguent_)] : RaceTime();
    const qint64 begunSecond = 999;
    return (start.thousandths() - zero().msecsTo(now) + begunSecond) / 1000;
}

bool StartClock::showsStart(const QDateTime& now) const
{
    return lastCall_ && raceTime(now) - *lastCall_ < startStands;
}

StartClock::Countdown StartClock::countdown(const QDateTime& now) const
{
    if (showsStart(now))
        return {"0", true};
    const auto seconds = secondsToGo(now);
    if (!seconds)
        return {state_ == State::idle ? "00" : ""};
    if (*seconds <= 60)
        return {QString::number(*seconds)};
    const QString whole = RaceTime::ofSeconds(*seconds).text();
    return {*seconds < 3600 ? whole.right(5) : whole};
}

const common::RegistreSortidaCRI* StartClock::rider(int ahead) const
{
    const int place = seguent_ + ahead;
    return place >= 0 && place < int(starts_.size()) ? &files_.taulaSortida[size_t(place)] : nullptr;
}

std::optional<RaceTime> StartClock::intervals() const
{
    const size_t next = size_t(std::max(seguent_, 1));
    return next < starts_.size() ? std::optional(starts_[next] - starts_[next - 1]) : std::nullopt;
}

QString StartClock::titolInter() const
{
    const auto interval = intervals();
    if (!interval)
        return {};
    const qint64 seconds = interval->seconds();
    const auto twoDigits = [](qint64 number) { return QString::number(number).rightJustified(2, u'0'); };
    if (seconds < 60)
        return text::intervalInSeconds.with(seconds);
    if (seconds % 60 == 0)
        return text::intervalInMinutes.with(twoDigits(seconds / 60));
    return text::intervalInBoth.with(twoDigits(seconds / 60), twoDigits(seconds % 60));
}

std::optional<RaceTime> typedHour(const QString& typed)
{
    QString text = typed.trimmed();
    if (text.size() == 4 && !text.contains(u':'))
        text.insert(2, u':');
    const auto hour = RaceTime::parse(text + (text.count(u':') == 1 ? ":00" : ""));
    return hour && !hour->isNegative() && *hour < common::wholeDay ? hour : std::nullopt;
}

}
