#pragma once
#include "mtb/race/lap_race.h"

/// Putting the pass lists right. Each correction is stored whole or, after a Failure, not at all; one that names a
/// place which the lap has not does nothing. A place is that of the pass which the caller's book has there: it is put
/// right wherever another computer has left it, or refused with a Failure when that one has put it right itself. The
/// riders' results follow with the next classification.
namespace mtb {

/// The pass is named anew. On a place without a time it gets that of the last pass taken. Where its wrong bib had
/// opened a list, passes go back to the one before, and this one may stand there, too.
void setBib(LapRace& race, Place place, int dorsal);
struct PlacedBib {
    int number; ///< of the place in its lap
    int dorsal;
};
/// The same for several places of a lap at once, as two riders may change theirs.
void setBibs(LapRace& race, int lap, const std::vector<PlacedBib>& bibs);
/// To the second; the thousandths stay.
void setTime(LapRace& race, Place place, std::optional<common::RaceTime> time);
struct PlacedTime {
    int number; ///< of the place in its lap
    std::optional<common::RaceTime> time;
};
/// The whole times, with thousandths where the race takes them.
void setTimes(LapRace& race, int lap, const std::vector<PlacedTime>& times);

/// Opens an empty place with the time of the pass ahead: at `place`, but behind it if it is the last of the lap, and
/// as the first of a lap without passes. Returns the place that was opened.
std::optional<Place> va6Insertar(LapRace& race, Place place);
/// The same for each of these riders, one behind the other; returns the place of the first.
std::optional<Place> insertPack(LapRace& race, Place place, const std::vector<int>& dorsals);
/// Where in these lists that gives somebody the time nearest to this one. It lies ahead of `end`, if that is set.
std::optional<Place> placeToInsert(
    const LapRace& race, int firstList, int lastList, common::RaceTime time, std::optional<common::RaceTime> end = {});
struct NewPass {
    int number; ///< of the place in its lap; one beyond the end is the next one there
    int dorsal;
    std::optional<common::RaceTime> time = {}; ///< by the clock of this race; else that of the pass ahead
};
/// Opens each of these places, in rising order.
void insertAt(LapRace& race, int lap, const std::vector<NewPass>& added);
/// These riders pass at the end of the lap in work, with the time of its last pass; nobody does in an empty lap.
void enterAll(LapRace& race, const std::vector<int>& dorsals);

/// For all passes to come. Those that were marked as repeated reads, and count as laps with it, are named as laps.
void setShortestLap(LapRace& race, common::RaceTime shortest);

void esborraEntrada(LapRace& race, Place place);
void deleteUnregistered(LapRace& race, int lap);
/// Up to where the next pass of the lap came later. Returns the new place.
Place moveByTime(LapRace& race, Place place);
/// The same for that one and all behind it, which were entered last.
void moveNewByTime(LapRace& race, Place first);
/// The same where something else than the times tells which of two passes came later.
using IsLater = std::function<bool(const DadesPas& pass, const DadesPas& other)>;
void moveNew(LapRace& race, Place first, const IsLater& isLater);
/// Two passes change places and keep their times.
void pujaLloc(LapRace& race, Place place);
void baixaLloc(LapRace& race, Place place);

// A pass that goes to another lap leaves an empty place. A repeated read that is parted from the first one counts, if
// a lap can lie between them.

/// To the end of the lap before. Where the rider has ridden one lap to each of two passes the earlier one goes, and the
/// later one counts here.
void moveToPreviousLap(LapRace& race, Place place);
/// All passes ahead of this one, to the end of the lap before.
void moveEarlierToPreviousLap(LapRace& race, Place place);
/// This pass and all behind it, to the head of the next lap.
void moveToNextLap(LapRace& race, Place place);

}
