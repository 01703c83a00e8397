#pragma once
#include <chrono>
#include <optional>

namespace platform {

/// How long a key has waited for a busy program. The keyboard stamps each key by a clock of its own; the shortest wait
/// ever seen tells how that clock stands to ours.
class KeyDelay {
public:
    /// `now` is what `Clock::ofKeys` tells: any other clock goes on while the computer sleeps.
    std::chrono::milliseconds of(std::chrono::milliseconds stamp, std::chrono::milliseconds now);

private:
    std::optional<std::chrono::milliseconds> leastLead_;
};

}
