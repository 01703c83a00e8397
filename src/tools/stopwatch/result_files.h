#pragma once
#include "tools/stopwatch/stopwatch_state.h"

/// The text files in which the stopwatch's records go to the main program, in the copies folder.
namespace tools {

/// By name.
struct ResultFiles {
    QStringList written;
    QStringList ofBefore; ///< stay there from an earlier run
};

/// The bibs, the times, or both and their pairs, as the capture mode takes them. Without any the files of the race
/// before stay, and a Failure says so.
ResultFiles exportRecords(const StopwatchState& state, const QString& folder);

/// "TiemposSalida.txt", which a time trial may be reading. Left alone unless bibs and times are taken; then false.
bool gravaSortides(const StopwatchState& state, const QString& folder);

}
