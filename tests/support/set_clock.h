#pragma once
#include "platform/machine/clock.h"

namespace test {

/// A clock that stands until the test moves it.
class SetClock : public platform::Clock {
public:
    explicit SetClock(QTime hour = QTime(10, 0), QDate day = QDate(2026, 4, 19))
        : now_(day, hour)
    {
    }

    QDateTime now() const override { return now_; }
    std::chrono::milliseconds steady() const override { return steady_; }

    /// Time goes by.
    void pass(std::chrono::milliseconds time)
    {
        now_ = now_.addMSecs(time.count());
        steady_ += time;
    }
    /// Somebody sets the computer's hour; no time goes by.
    void setHour(QTime hour) { now_.setTime(hour); }

private:
    QDateTime now_;
    std::chrono::milliseconds steady_{0};
};

}
