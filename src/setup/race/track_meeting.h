#pragma once
#include "racedata/track/track_events.h"

namespace setup {

/// Which events a track meeting has, and who scores in it.
struct TrackMeeting {
    racedata::TrackEvents events;
    racedata::TrackEventCounts counts = {};
    bool onlyMarkedScore = false;

    static TrackMeeting read(const common::Race& race);

    bool operator==(const TrackMeeting&) const = default;
};

/// Stores the meeting, and gives every event that lacks one its table and its scale. An
/// event that is no longer held keeps both, with its riders.
void gravaProvesPista(common::Race& race, const TrackMeeting& meeting);

}
