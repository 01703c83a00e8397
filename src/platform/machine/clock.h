#pragma once
#include <QDateTime>

#include <chrono>

namespace platform {

/// What time it is. Whoever takes times is handed a clock, so that a test can hand in one that it sets.
class Clock {
public:
    virtual ~Clock() = default;

    /// The computer's date and hour. It jumps when somebody sets them.
    virtual QDateTime now() const = 0;
    /// Time since some moment in the past. It only goes forward, whatever happens to the computer's hour.
    virtual std::chrono::milliseconds steady() const = 0;
    /// The same by the clock that stamps the keys, which on Linux stands still while the computer sleeps.
    virtual std::chrono::milliseconds ofKeys() const { return steady(); }
};

const Clock& computerClock();

/// The hour that another clock showed when this one was made, running on steadily: a change of the computer's hour in
/// the middle of a race does not move it.
class SteadyClock : public Clock {
public:
    explicit SteadyClock(const Clock& source = computerClock());

    QDateTime now() const override;
    std::chrono::milliseconds steady() const override { return source_.steady(); }
    std::chrono::milliseconds ofKeys() const override { return source_.ofKeys(); }

private:
    const Clock& source_;
    QDateTime begin_;
    std::chrono::milliseconds steadyBegin_;
};

}
