#pragma once
#include "mtb/race/field.h"
#include "mtb/race/lap_book.h"
#include "mtb/race/lap_options.h"

/// The riders' results, from nothing but the passes. Nothing is read or stored here.
namespace mtb {

/// A pass with which a rider has ended a lap.
struct RiddenLap {
    const DadesPas* pass;
    int lap; ///< of the race; where one list holds several laps, that of its head
    bool isFinish; ///< he has all his laps then, or the winner of his group has come in
};

/// With penalty and bonuses, unless they count elsewhere.
common::RaceTime totalTime(common::RaceTime ridden, const Rider& rider, const TimedRace& timed);

/// The last lap that anybody has to ride; 0 when no laps are set.
int lastLapOfRace(const std::vector<Rider>& riders, const TimedRace& timed);

/// Of each bib, in their order. A race that has been shortened on the way ends where it now ends: what a rider rode on
/// after that is not among them. A repeated read is a lap too when it lies as far as a lap behind his last one and
/// ahead of his next: whoever is faster than the lists are opened stands in one of them twice. They point into the
/// book.
QHash<int, std::vector<RiddenLap>> riddenLaps(
    const std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options);

/// True when a rider who had all his laps passes again a whole lap later.
bool isLapBehindFinish(const DadesPas& pass, const std::vector<Rider>& riders, const LapBook& book,
    const TimedRace& timed, const LapOptions& options);

/// The passes of a rider who has so many laps to ride, the first lap at index 0, and none where he was not seen. Where
/// one list holds all passes, each pass is his next lap.
std::vector<const DadesPas*> passesByLap(const std::vector<RiddenLap>& ridden, int due, const LapOptions& options);

/// Gives each rider who has not withdrawn his laps done (`voltesG`), laps behind (`voltes`), the time and place of his
/// last pass, and his status: arrived once he has passed in his last lap. Places and gaps are taken away. Of a relay
/// team only the member who rides the lap in work has results.
void calculaResultatsVoltes(
    std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options);

/// In a triathlon or duathlon each lap is a leg: `tempsTotals` gets "hh:mm:ss-" for each, blanks where a pass is
/// missing.
void tempsParcials(std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options);

/// A line for each rider who has more passes than he can have ridden laps: bib, laps due, laps behind.
QStringList negativeLaps(
    const std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options);

}
