#include "racedata/bibs/moves_by_race.h"

#include "racedata/event_race.h"

namespace racedata {

BibMoves MovesByRace::of(int race) const
{
    if (race == 0 || event_.numGrups < 2)
        return moves_;
    return moves_.preferring(
        [&](const Starter& rider) { return ridesIn(event_, race, rider.categoria, rider.numCursa); });
}

BibMoves MovesByRace::ofStart(int race) const
{
    const bool ridesAlone = event_.particioProves < 2 || event_.particioProves == event_.numGrups;
    return of(ridesAlone ? race : 0);
}

int MovesByRace::raceOf(const Rider& rider) const
{
    for (int race = 1; race <= int(event_.grups.size()); ++race)
        if (ridesIn(event_, race, rider.categoria, rider.numCursa))
            return race;
    return 0;
}

}
