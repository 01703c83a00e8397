#include "racedata/event_plan.h"

#include "racedata/kind_rules.h"
#include "racedata/laps/lap_field.h"
#include "racedata/laps/lap_setup.h"

#include <algorithm>

namespace racedata {

EventPlan EventPlan::of(const common::Race& event)
{
    EventPlan result{.points = tiedPoints(event.record())};
    const bool areArrivalsOfLaps = isTimedByLaps(event);
    const int count = areArrivalsOfLaps ? 0 : racesOf(event.record(), event.kind());
    for (int number = 1; number <= count; ++number) {
        const Race race{EventRace::of(event, number), kindOfRace(event, number)};
        if (!race.riders.isVacant)
            result.races.push_back(race);
    }
    if (result.races.empty() && !areArrivalsOfLaps)
        result.whole = Race{EventRace::of(event, 0), event.kind()};
    result.entries = EntryRules::of(event);
    result.groupStarts = GroupStarts::of(event);
    const bool isSetUp = result.groupStarts.areSetUp();
    const auto startsTogether = [&](const Race& race) {
        return (isSetUp || !race.riders.numCursa) && !rules::startsApart.holdsFor(race.kind);
    };
    result.startByCategory = (isSetUp || (!usesLapSetup(event) && !areArrivalsOfLaps))
        && (result.races.empty() ? !rules::startsApart.holdsFor(event.kind())
                                 : std::ranges::any_of(result.races, startsTogether));
    return result;
}

}
