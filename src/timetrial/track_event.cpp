#include "timetrial/track_event.h"

#include "racedata/track/event_kinds.h"

namespace timetrial {

using racedata::Discipline;

QString TrackEvent::distance() const
{
    return racedata::kindOfEvent(table).distance;
}

bool TrackEvent::hasOnlyStartOrder() const
{
    return isPursuit() || racedata::disciplineOf(table) == Discipline::Name::keirin;
}

bool TrackEvent::isPursuit() const
{
    return racedata::disciplineOf(table) == Discipline::Name::pursuit;
}

}
