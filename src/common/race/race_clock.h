#pragma once
#include "common/values/times.h"
#include "platform/machine/clock.h"

namespace common {

/// From one hour of the day to another, forwards or back.
RaceTime shortestWay(RaceTime from, RaceTime to);

/// What a clock file holds while its clock runs. Nothing is counted: whoever reads the file, on this computer or
/// another, works the reading out from the hour of the day.
struct ClockStart {
    RaceTime instant; ///< time of day at which the clock was started
    RaceTime reading; ///< what it read then
    QString hour; ///< the start as its window shows it, "hh:mm" or "hh:mm:ss"

    /// A time of day before the start is one of the next day.
    RaceTime readingAt(RaceTime timeOfDay) const;
    /// The time of day at which the clock read zero.
    RaceTime zeroHour() const;

    /// Nothing when the clock is stopped, or the file is missing.
    static std::optional<ClockStart> read(const QString& path);
    void write(const QString& path) const;
    /// `hourWidth` blanks stand for the hour.
    static void writeStopped(const QString& path, int hourWidth = 0);

    bool operator==(const ClockStart&) const = default;
};

/// The clock of one race. It runs on while the program is closed and over midnight, and as long as this object lives a
/// change of the computer's hour does not move it.
class RaceClock {
public:
    /// A start that lies further ahead was yesterday.
    static constexpr RaceTime longestCountdown = RaceTime::ofSeconds(6 * 3600);

    /// Takes up what the file says. With an empty path the clock is kept nowhere.
    explicit RaceClock(QString path, const platform::Clock& clock = platform::computerClock());

    bool isRunning() const { return started_.has_value(); }
    const std::optional<ClockStart>& started() const { return started_; }
    /// Nothing while it is stopped.
    std::optional<RaceTime> reading() const;
    /// What it read when it was last this hour of the day; negative before the start. The clock that took the hour may
    /// be up to an hour ahead of this one. Nothing while it is stopped.
    std::optional<RaceTime> readingAt(RaceTime timeOfDay) const;
    /// By the computer's hour, for a start at this moment.
    RaceTime timeOfDay() const { return RaceTime(clock_->now().time()); }

    /// The instant may lie in the past, or ahead: the reading is negative until then. After a Failure
    /// the clock is as it was.
    void start(const ClockStart& start);
    void stop(int hourWidth = 0);

private:
    void runFrom(const ClockStart& start, RaceTime reading);

    QString path_;
    const platform::Clock* clock_;
    std::optional<ClockStart> started_;
    RaceTime lead_; ///< of the reading over the steady time
};

}
