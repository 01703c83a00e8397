#pragma once
#include "racedata/track/entrant.h"
#include "racedata/track/track_events.h"
#include "track/meeting/standing.h"

namespace track {

/// One general classification of a meeting.
struct Tally {
    double Standing::*points;
    QString Standing::*places;
    platform::Text heading;
    platform::Text tip;
    platform::Text option; ///< where it is asked for
    const char* column; ///< above its points
    const char* label; ///< in its report's heading
    const char* file; ///< in its report's name
};

/// The events that score for a group make one general classification.
struct Group : Tally {
    size_t index; ///< in `TrackEvent::puntua`
    double racedata::Entrant::*won;
    double racedata::Entrant::*additional;

    /// "FONDISTAS"
    QString word() const { return racedata::trackGroups[index]; }
    bool scoresIn(const racedata::TrackEvent& event) const { return event.puntua[index]; }
};

const std::array<Group, 4>& groups();
/// The first one for which the event scores, if any.
const Group* firstGroupOf(const racedata::TrackEvent& event);
/// The four groups added up.
const Tally& generalTotal();

}
