#pragma once
#include "tools/stopwatch/stopwatch_state.h"

/// The text files in which the stopwatch's records go to the main program, in the copies folder.
namespace tools {

/// The bibs, the times, or both and their pairs, as the capture mode takes them. Without any the files of the race
/// before stay, and a Failure says so.
void exportRecords(const StopwatchState& state, const QString& folder);

/// "TiemposSalida.txt", which a time trial may be reading. Left alone unless bibs and times are taken.
void gravaSortides(const StopwatchState& state, const QString& folder);

}
