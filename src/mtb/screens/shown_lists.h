#pragma once
#include "mtb/screens/shown_lap_race.h"

/// The classifications on a results screen. Each is ranked for itself, in memory, by the rules of the paper. Riders on
/// the road count too, with the laps that they have ridden.
namespace mtb {

/// A button that chooses whose classification the race's list holds.
struct RaceButton {
    static constexpr int last = 14;
    int index; ///< 0 everybody, 1 to 9 a group, 10 to 14 a race of a split event
    QString caption; ///< "3 voltes  ·  ELITE, SUB23"
};
std::vector<RaceButton> raceButtons(const ShownLapRace& race);
/// The one with which a screen begins.
int firstRaceButton(const ShownLapRace& race);

/// The race's list; of an event with several races one after the other. Riders who have been lapped have their places
/// too, and are only shown when asked for.
std::vector<Rider> classificaCursa(const ShownLapRace& race, int button, bool withLapped);
/// One entry of the category selection, of the same race where categories are repeated.
std::vector<Rider> classificaCategoria(
    const ShownLapRace& race, const common::CategorySet& categories, int button, bool withLapped);

struct Lider {
    QString categoria; ///< title of the entry that he leads
    Rider rider;
};
/// Of each entry that has a rider who has not been lapped, unless whoever will beat him is still riding.
std::vector<Lider> mostraLiders(const ShownLapRace& race);

/// Gives every rider his place in his category, `ClasCat`.
void posaLlocsCategories(ShownLapRace& race);

/// "Cursa de 5 voltes", unless riders with different laps stand together.
QString titolCursa(const ShownLapRace& race, int button, const std::vector<Rider>& riders);

}
