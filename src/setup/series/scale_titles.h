#pragma once
#include <QStringList>

/// The points scales among which the races of a series choose. Each is the file of its title with ".pts" in the
/// series' folder.
namespace setup {

enum class ScalesOf { riders, teams };

QStringList scaleTitles(const QString& seriesFolder, ScalesOf whom);
/// What a series calls its first one, unless the operator has another name for it.
QString usualScaleTitle(ScalesOf whom, bool ofSchools);

/// What the operator reads for it. A series that offers no scale has the usual one, which each edition calls its own
/// way.
QString shownScaleTitle(const QString& seriesFolder, ScalesOf whom, const QString& title, bool ofSchools);

/// A title that is there already stays once. Throws a Failure for one that cannot be a file's name.
void addScaleTitle(const QString& seriesFolder, ScalesOf whom, const QString& title);

}
