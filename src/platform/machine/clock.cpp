#include "platform/machine/clock.h"

#include <ctime>

namespace platform {

using std::chrono::duration_cast;
using std::chrono::milliseconds;

namespace {

class ComputerClock : public Clock {
public:
    QDateTime now() const override { return QDateTime::currentDateTime(); }

    milliseconds steady() const override
    {
#ifdef CLOCK_BOOTTIME
        // Linux's usual steady clock stands still while a laptop sleeps; the race does not.
        timespec since = {};
        clock_gettime(CLOCK_BOOTTIME, &since);
        return duration_cast<milliseconds>(
            std::chrono::seconds(since.tv_sec) + std::chrono::nanoseconds(since.tv_nsec));
#else
        return ofKeys();
#endif
    }

    milliseconds ofKeys() const override
    {
        return duration_cast<milliseconds>(std::chrono::steady_clock::now().time_since_epoch());
    }
};

}

const Clock& computerClock()
{
    static const ComputerClock clock;
    return clock;
}

SteadyClock::SteadyClock(const Clock& source)
    : source_(source)
    , steadyBegin_(source.steady())
{
    // With a fixed offset, the change to summer time does not move it either.
    const QDateTime now = source.now();
    begin_ = now.toOffsetFromUtc(now.offsetFromUtc());
}

QDateTime SteadyClock::now() const
{
    return begin_.addMSecs((source_.steady() - steadyBegin_).count());
}

}
