#pragma once
#include "common/values/times.h"

namespace timetrial {

/// An event of a track meeting whose start order is made, and whose riders are timed, in the time-trial window.
struct TimedEvent {
    QString table; ///< in the race's database, and the event's key: "Kilometre_1"
    QString title; ///< as reports name it

    /// "500 mts"; empty for events without a distance of their own.
    QString distance() const;
    /// Nobody finishes sooner after his start, flying or not.
    common::RaceTime shortestRide() const;
    /// Keirin and pursuit: they are timed elsewhere, and their order is not reversed.
    bool hasOnlyStartOrder() const;
    bool isPursuit() const;
};

}
