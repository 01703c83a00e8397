#pragma once
#include "timetrial/trial.h"

/// What comes in from the same race on another computer.
namespace timetrial {

struct ImportedEntries {
    int changed = 0; ///< riders
    QStringList remarks = {}; ///< what the operator must know
};
/// Its registrations, from a copy of its database. Once the trial has been read again, times are to be worked out
/// again.
ImportedEntries importRegistrations(const Trial& trial, const QString& database);
/// What that would replace, for the operator.
QStringList replacedByImport(const Trial& trial, const QString& database);

/// The files that a whole race from there replaces also where it has none.
QStringList filesOfTiming(const Trial& trial);

}
