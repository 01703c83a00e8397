#pragma once
#include "common/office/print_titles.h"
#include "timetrial/trial.h"

/// The lists in start order. Each gives no lines when there is nobody to list.
namespace timetrial {

inline constexpr auto startSheetFile = "salida-CRI.txt"; ///< in the print folder

enum class Sheet {
    starts, ///< with each start as a time of day and on the race clock
    arrivals, ///< with the times so far, and blanks to fill in by hand
    notClassified, ///< who has no time, or has withdrawn
};

QStringList llistatSortidaCRI(const Trial& trial, Sheet sheet, const QString& title, const common::PrintTitles& titles);

/// For the start clock and the stopwatch: start order and start hour into the root of a drive ("E:"), and the start
/// sheet into the print folder. The hour is that of the race clock, which may have been set going later than planned.
/// A Failure when nobody starts, or somebody has no start time.
void writeStartClockFiles(const Trial& trial, const QString& drive);

}
