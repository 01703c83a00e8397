#pragma once
#include "common/race/race.h"
#include "racedata/track/track_events.h"

namespace track {

/// What keeps a result from being right though it looks complete, in words; empty when nothing does. One thing at a
/// time, the gravest first.
QString whatIsMissing(const common::Race& race, const racedata::TrackEvent& event);

}
