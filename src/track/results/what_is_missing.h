#pragma once
#include "common/race/race.h"
#include "racedata/track/track_events.h"
#include "track/meeting/groups.h"
#include "track/meeting/meeting.h"

namespace track {

/// What keeps a result from being right though it looks complete, in words; empty when nothing does. One thing at a
/// time, the gravest first.
QString whatIsMissing(const common::Race& race, const racedata::TrackEvent& event);
/// In the events that score in the group; without one in all of them.
QStringList whatIsMissing(const Meeting& meeting, const Group* group = nullptr);

}
