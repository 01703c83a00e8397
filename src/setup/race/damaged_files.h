#pragma once
#include "common/race/race.h"

/// A file of a race that is empty or cut short is never taken at its word: its reader goes by the
/// defaults. These are the lines that say so to the operator, one for each file.
namespace setup {

/// Of the files that a classification reads: time limit, choice of categories, passes, printed titles.
QStringList damagedFiles(const common::Race& race);

/// The choices of categories of a series that are cut short. There are no defaults for them: their lists and points
/// are missing.
QStringList damagedSelections(const QString& seriesFolder);

/// Of "desempates.dat", which is read whenever the settings are stored.
QStringList damagedTieBreaks(const common::Race& race);

}
