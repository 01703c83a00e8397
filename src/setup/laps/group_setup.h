#pragma once
#include "racedata/laps/lap_setup.h"

/// What the operator does to the set-up of a lap race, and what is checked before it is stored.
namespace setup {

/// Groups without laps or categories, in one race that starts together.
racedata::LapSetup emptyGroups(int count);

/// In place of those that the group had. Whoever stays keeps its start, the others start with their group.
void giveCategories(racedata::LapGroup& group, const common::CategorySet& categories);

/// The number of the first one; 0 when all have laps.
int groupWithoutLaps(const racedata::LapSetup& setup);
/// The number of the first one that has laps, and no categories to ride them; else 0.
int groupWithoutRiders(const racedata::LapSetup& setup);
/// The number of the first one that rides more laps than a group before it in its race; 0 when the longest come first.
int groupWithMoreLaps(const racedata::LapSetup& setup);
/// A code stands here once for every other place in which it is repeated.
QStringList repeatedCategories(const racedata::LapSetup& setup);

/// Makes it the race's own set-up, and gives the riders their laps and starts. Gives what the operator should look at
/// in the order of arrival.
QString storeOwnSetup(common::Race& race, const racedata::LapSetup& setup, bool repeatedCategories);
/// The same, and keeps it among the presets too.
QString storeNamedSetup(
    common::Race& race, const racedata::LapSetup& setup, bool repeatedCategories, const QString& name);

enum class Discipline { crossCountry, marathon };
Discipline disciplineOf(const common::Race& race);
void storeDiscipline(common::Race& race, Discipline discipline);

}
