#pragma once
#include "racedata/track/track_events.h"

namespace setup {

/// Stores list and counts, and gives every event that lacks one its table and its scale. An
/// event that is no longer held keeps both, with its riders.
void gravaProvesPista(
    common::Race& race, const racedata::TrackEvents& events, const racedata::TrackEventCounts& counts);

}
