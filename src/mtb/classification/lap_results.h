#pragma once
#include "mtb/classification/ridden_laps.h"
#include "racedata/laps/lap_field.h"

/// The riders' results, from nothing but the passes. Nothing is read or stored here.
namespace mtb {

/// With penalty and bonuses, unless they count elsewhere.
common::RaceTime totalTime(common::RaceTime ridden, const Rider& rider, const TimedRace& timed);

/// The passes of a rider who has so many laps to ride, the first lap at index 0, and none where he was not seen. Where
/// one list holds all passes, each pass is his next lap.
std::vector<const DadesPas*> passesByLap(const RiddenLaps& ridden, int due, const LapOptions& options);

/// Gives each rider who has not withdrawn his laps done (`voltesG`), laps behind (`voltes`), the time and place of his
/// last pass, and his status: arrived once he has all his laps or has passed behind the winner of his group, or so
/// shortly ahead of him that nobody can tell. Places and gaps are taken away. Of a relay team only the member who rides
/// the lap in work has results.
void calculaResultatsVoltes(std::vector<Rider>& riders, const LapsByBib& byBib, const LapBook& book,
    const TimedRace& timed, const LapOptions& options);

/// With the lap that he has ended last: whoever heads the list of his last lap leads the race, though one of his passes
/// may be missing. Else he was lapped, and that list was opened too early.
using Leaders = std::vector<std::pair<const Rider*, const RiddenLap*>>;
Leaders leadersAtFinish(const std::vector<Rider>& riders, const LapsByBib& byBib, const TimedRace& timed);

/// Those of the riders, who have their results, that are on their last lap and likely to come in. `now` is what the
/// clock of the race reads.
std::vector<Rider> ridersExpected(const std::vector<Rider>& riders, const LapsByBib& byBib, common::RaceTime now);

/// Whoever is laps behind comes in first in the last lap, and so does a shorter race that stands in one list with a
/// longer one: the places of those who will beat them stay free.
void leavePlacesFree(std::vector<Rider>& ranked, const std::vector<Rider>& expected, bool longerRaceLeads);

/// Whether riders have ridden on behind their last lap: theirs are counted as if the race had none.
racedata::LapsRiddenOn lapsRiddenOn(const RaceSoFar& race);

/// In a triathlon or duathlon each lap is a leg: `tempsTotals` gets "hh:mm:ss-" for each, blanks where a pass is
/// missing.
void tempsParcials(
    std::vector<Rider>& riders, const LapsByBib& byBib, const TimedRace& timed, const LapOptions& options);

/// Both: with the times of the legs where the sport or the race has any.
std::vector<Rider> withResults(common::Sport sport, const RaceSoFar& race, const LapsByBib& byBib);

}
