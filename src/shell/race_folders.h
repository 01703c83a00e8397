#pragma once
#include "common/race/race.h"
#include "shell/race_lists.h"

#include <memory>

/// Races and series as folders: choosing, renaming and deleting them.
namespace shell {

/// As much of a title as the records of races and of series hold.
constexpr int titleWidth = 66, seriesTitleWidth = 75;

/// Opens a race of the place and brings what its record says of title, kind and list in line
/// with where it lies. One that cannot be read, or whose series cannot, is a Failure.
std::shared_ptr<common::Race> chooseRace(
    const common::Installation& installation, const Place& place, const QString& name);

/// Tells the program that reads the transponders which race this is.
void announceRace(const common::Race& race);

/// The folder is named anew by the race's date and the title. Folder and record change
/// together or not at all.
void renameRace(common::Race& race, const QString& title);
/// The race's number in its series under this title: races of the same day are ordered by their titles. A Failure when
/// it cannot have the title.
int numberTitled(const common::Race& race, const QString& title);

/// Whether another computer has the race of this folder open, or a race of this series.
bool isOpenElsewhere(const QString& folder, common::Race* openHere);
/// Whether another computer has a race of those series open that get another number once this one is deleted.
bool renumbersWhatIsOpenElsewhere(const QString& deletedSeries);

/// Deletes a race that lies directly in the place, with everything in its folder.
void deleteRace(const common::Installation& installation, const Place& place, const QString& folder);

/// The number stays. Gives the folder's new path; no race of the series may be open.
QString renameSeries(const common::Installation& installation, const QString& folder, const QString& title);

/// Deletes a series that lies directly in the place, with its races, and numbers the others anew.
void deleteSeries(const common::Installation& installation, const Place& place, const QString& folder);

}
