#pragma once
#include <QDateTime>

/// Files and folders are made, and removed, under another name beside their place. What a killed program was working on
/// stays there.
namespace platform {

/// The name under which a file is made that then takes its place: ".volta.dat.new".
QString unfinishedName(const QString& path);
/// The name under which the one before it waits until the new one, or all that belong together, are in place.
QString formerName(const QString& path);
/// The name that a folder gets to be removed, so that it goes at once and whole.
QString removedName(const QString& folder);

/// Whether it is such a name.
bool isUnfinished(const QString& name);

/// What is a day old is nobody's any more; the rest may still be in somebody's hands. A former folder whose place is
/// empty comes back: the new one has never taken it.
void removeLeftovers(const QString& folder, const QDateTime& now = QDateTime::currentDateTime());

}
