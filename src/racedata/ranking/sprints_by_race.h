#pragma once
#include "racedata/arrivals/arrivals_by_race.h"

namespace racedata {

/// The sprints of each race of an event follow its riders when it gets another number. Those of a race that is no more
/// wait behind all others, until its riders have one again. Those of the whole event stay where they are.
void renumberSprints(platform::Transaction& riders, const RacesByArrival& before, const RacesByArrival& now);

}
