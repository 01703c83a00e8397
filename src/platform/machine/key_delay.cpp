#include "platform/machine/key_delay.h"

namespace platform {

using namespace std::chrono_literals;

std::chrono::milliseconds KeyDelay::of(std::chrono::milliseconds stamp, std::chrono::milliseconds now)
{
    // Nothing holds a key up for longer: beyond it, one of the two clocks has jumped.
    constexpr auto longestWait = 10s;
    if (stamp == 0ms)
        return 0ms;
    const auto lead = now - stamp;
    if (!leastLead_ || lead < *leastLead_ || lead - *leastLead_ > longestWait)
        leastLead_ = lead;
    return lead - *leastLead_;
}

}
