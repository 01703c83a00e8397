#pragma once
#include "common/race/race_clock.h"

namespace timetrial {

/// The race clock of one run, with what the timekeeper can do to it.
class TrialClock {
public:
    enum class State {
        stopped,
        armed, ///< it starts with the chronometer's next time, and reads that
        running,
        paused, ///< it runs on, but its display stands
    };

    TrialClock(const QString& path, const platform::Clock& clock);

    /// Follows another program that has started or stopped it; true when one has.
    bool catchUp();

    State state() const;
    bool runs() const { return clock_.isRunning(); }
    /// Nothing unless it runs.
    std::optional<common::RaceTime> reading() const { return clock_.reading(); }
    /// See RaceClock: what it read when it was this hour.
    std::optional<common::RaceTime> readingAt(common::RaceTime timeOfDay) const { return clock_.readingAt(timeOfDay); }
    common::RaceTime timeOfDay() const { return clock_.timeOfDay(); }
    /// What the display shows: while it is stopped, the reading that it will start from.
    common::RaceTime shown() const { return pausedAt_ ? *pausedAt_ : reading().value_or(preset_); }
    const std::optional<common::ClockStart>& started() const { return clock_.started(); }
    const common::RaceClock& raceClock() const { return clock_; }

    /// To the reading that it will start from, which never falls below 0.
    void addMinutes(int minutes);
    void start() { start(timeOfDay()); }
    void start(common::RaceTime hour) { startFrom(preset_, hour); }
    void startFrom(common::RaceTime reading) { startFrom(reading, timeOfDay()); }
    /// What it reads at that hour, which may just have passed.
    void startFrom(common::RaceTime reading, common::RaceTime hour);
    /// As another computer started it.
    void follow(const common::ClockStart& start);
    void arm() { armed_ = true; }
    void disarm() { armed_ = false; }
    void setPaused(bool paused) { pausedAt_ = paused ? reading() : std::nullopt; }
    void stop();

private:
    QString path_;
    const platform::Clock* computer_;
    common::RaceClock clock_;
    common::RaceTime preset_;
    std::optional<common::RaceTime> pausedAt_;
    bool armed_ = false;
};

}
