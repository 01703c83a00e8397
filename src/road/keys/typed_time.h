#pragma once
#include "road/arrivals/neighbour_times.h"
#include "road/keys/key.h"

namespace road {

/// A time that was typed for a rider: what the clock has shown, or what he has ridden. Where the list shows the one,
/// officials still type the other.
struct TypedTime {
    std::optional<common::RaceTime> crossed; ///< by the clock
    bool losesOffset = false; ///< at once, as those of the others are taken off already
    QString remark = {}; ///< how it was understood, where he has an offset
    const platform::Text* doubt = nullptr; ///< it may as well be the other one

    struct Box {
        QString shown;
        ShownTime became = ShownTime::kept;
    };
    static TypedTime understood(const racedata::Arrivals& race, const racedata::Finisher& rider,
        std::optional<common::RaceTime> typed, const Box& box, const NeighbourTimes& around);
};

}
