#include "platform/machine/key_delay.h"

namespace platform {

using namespace std::chrono_literals;

std::chrono::milliseconds KeyDelay::of(std::chrono::milliseconds stamp, std::chrono::milliseconds now)
{
    // A drive that hangs holds keys up for minutes. Beyond this, the stamps have begun again at 0.
    constexpr auto longestWait = 24h;
    if (stamp == 0ms)
        return 0ms;
    const auto lead = now - stamp;
    if (!leastLead_ || lead < *leastLead_ || lead - *leastLead_ > longestWait)
        leastLead_ = lead;
    return lead - *leastLead_;
}

}
