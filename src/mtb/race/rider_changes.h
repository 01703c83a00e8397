#pragma once
#include "mtb/race/lap_race.h"

/// What the console changes in the registration.
namespace mtb {

/// Whoever carries the bib withdraws and loses his results; his passes stay. False when nobody does.
bool retiraCorredor(LapRace& race, int dorsal);
/// The same for all of them in one step.
bool retiraCorredors(LapRace& race, const std::vector<int>& dorsals);
/// He is in the race again, and the next classification counts his passes.
void readmit(LapRace& race, int dorsal);
/// The bibs of those who have withdrawn, in rising order, four characters each.
QStringList withdrawnBibs(const LapRace& race);
/// The same as "retirats.dat" in the race's folder.
void writeWithdrawn(const LapRace& race);

/// The rider whose lap this pass is, though he may have gone to another race of the event since; nobody for a marked
/// pass or an empty place.
std::optional<Rider> riderOfPass(const LapRace& race, Place place);
/// The other race of the event in which somebody with that bib rides; 0 when there is none.
int otherRaceWithBib(const LapRace& race, int dorsal);
/// Who is registered with that bib or, where none is known, with that chip, though this race does not have him.
std::optional<Rider> riderElsewhere(const LapRace& race, int dorsal, const QString& chip = {});
std::optional<Rider> riderElsewhere(const LapRace& race, const DadesPas& pass);
/// Why the race has nobody with that bib, for the operator.
QString whyAbsent(const LapRace& race, int dorsal);
/// He gets the laps and the start of his new group. A Failure when it takes him into a race where somebody wears his
/// bib. Gives what the other stages of a stage race say to it.
QStringList changeCategory(LapRace& race, const Rider& rider, const QString& categoria);
/// Where categories are repeated: all who carry the pass's bib go to the next race in which their category rides, and
/// from the last to the first. A Failure when there is no other.
struct MovedToRace {
    int number = 0; ///< 0: nobody carries it
    QStringList remarks = {}; ///< of the other stages of a stage race
};
MovedToRace changeRaceOfRider(LapRace& race, Place place);

}
