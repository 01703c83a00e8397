#pragma once
#include "common/race/race.h"
#include "racedata/track/track_events.h"
#include "track/entrants.h"

#include <memory>

namespace track {

using racedata::Discipline;
using racedata::TrackEvent;

/// The events of a track meeting, and the one in work. That one is remembered while the race is open, so that the
/// entries and the results open on the same event.
class Meeting {
public:
    /// A Failure when the meeting has no events.
    explicit Meeting(std::shared_ptr<common::Race> race);

    common::Race& race() const { return *race_; }
    const std::shared_ptr<common::Race>& sharedRace() const { return race_; }

    const std::vector<TrackEvent>& events() const { return events_; }
    QStringList keys() const;
    /// Another computer may have given the meeting other events. False when nothing has changed, or the one in work is
    /// among them no more: then all stay.
    bool readAgain();

    int provaActual() const { return provaActual_; }
    const TrackEvent& event() const { return events_[size_t(provaActual_)]; }
    const Discipline& discipline() const { return racedata::disciplineOf(event().clau); }
    void choose(int index);

    /// Gives the event in work another caption.
    void rename(const QString& titol);

private:
    std::shared_ptr<common::Race> race_;
    std::vector<TrackEvent> events_;
    int provaActual_ = 0;
};

}
