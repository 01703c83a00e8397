#pragma once
#include "racedata/event_race.h"
#include "racedata/ranking/ranking.h"

/// Results of a lap race may be corrected at the finish entry once its console has been left. Then a rider gets another
/// category or bib, a group another start, or the console is opened again. Nothing is read or stored here.
namespace mtb {

/// The riders as they are stored, with what the laps say now otherwise than they said then. Nothing when the laps have
/// changed what was corrected by hand. `stored` and `now` hold the same riders in the same order.
std::optional<std::vector<racedata::Rider>> withLaterChanges(const std::vector<racedata::Rider>& stored,
    const std::vector<racedata::Rider>& then, const std::vector<racedata::Rider>& now,
    const std::vector<racedata::EventRace>& races);

/// The riders as a console leaves them `now`, with the results that the finish had when it was opened. Who has other
/// laps than `then`, or has withdrawn or come back since, has the result of the laps.
std::vector<racedata::Rider> withResultsOfFinish(const std::vector<racedata::Rider>& finish,
    const std::vector<racedata::Rider>& then, const std::vector<racedata::Rider>& now,
    const std::vector<racedata::EventRace>& races, racedata::TiedPoints points);

}
