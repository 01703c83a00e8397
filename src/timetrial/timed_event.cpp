#include "timetrial/timed_event.h"

#include "racedata/track/event_kinds.h"

namespace timetrial {

using racedata::Discipline;

QString TimedEvent::distance() const
{
    return racedata::kindOfEvent(table).distance;
}

common::RaceTime TimedEvent::shortestRide() const
{
    constexpr int fastest = 80'000; // metres an hour
    return common::RaceTime::ofSeconds(racedata::kindOfEvent(table).metres * 3600 / fastest);
}

bool TimedEvent::hasOnlyStartOrder() const
{
    return isPursuit() || racedata::disciplineOf(table) == Discipline::Name::keirin;
}

bool TimedEvent::isPursuit() const
{
    return racedata::disciplineOf(table) == Discipline::Name::pursuit;
}

}
