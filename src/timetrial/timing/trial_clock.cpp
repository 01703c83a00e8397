#include "timetrial/timing/trial_clock.h"

#include "platform/files/paths.h"

#include <algorithm>

namespace timetrial {

using common::RaceTime;

namespace {
constexpr int hourWidth = 5; ///< "hh:mm"
}

TrialClock::TrialClock(const QString& path, const platform::Clock& clock)
    : path_(path)
    , computer_(&clock)
    , clock_(path, clock)
{
}

bool TrialClock::catchUp()
{
    // Without its file it was never started, or the drive is out of reach.
    if (!platform::exists(path_) || common::ClockStart::read(path_) == clock_.started())
        return false;
    *this = TrialClock(path_, *computer_);
    return true;
}

TrialClock::State TrialClock::state() const
{
    if (runs())
        return pausedAt_ ? State::paused : State::running;
    return armed_ ? State::armed : State::stopped;
}

void TrialClock::addMinutes(int minutes)
{
    preset_ = std::max(preset_ + RaceTime::ofSeconds(60 * minutes), RaceTime());
}

void TrialClock::startFrom(RaceTime reading, RaceTime hour)
{
    common::ClockStart start{hour, reading, {}};
    start.hour = start.zeroHour().text().left(hourWidth);
    follow(start);
}

void TrialClock::follow(const common::ClockStart& start)
{
    clock_.start(start);
    armed_ = false;
    pausedAt_.reset();
}

void TrialClock::stop()
{
    clock_.stop(hourWidth);
    preset_ = {};
    armed_ = false;
    pausedAt_.reset();
}

}
