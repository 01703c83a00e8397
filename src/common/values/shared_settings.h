#pragma once
#include <optional>

namespace common {

/// Settings that a window stores as a whole, and that another computer may store while it is open.
template <class Settings>
struct SharedSettings {
    Settings read = {}; ///< as they were stored when the window last read or stored them
    /// The same as the window gives them back; nothing when it must store them anyway.
    std::optional<Settings> shown = {};

    /// Who has changed nothing leaves what is stored `now`. Nothing when the other's changes would be put back.
    std::optional<Settings> toStore(const Settings& entered, const Settings& now) const
    {
        if (entered == shown)
            return now;
        return now == read ? std::optional(entered) : std::nullopt;
    }
};

}
