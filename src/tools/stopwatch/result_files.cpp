#include "tools/stopwatch/result_files.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "tools/fixed_columns.h"
#include "tools/texts.h"

namespace tools {

namespace {

QString bibOf(const RecordedTime& record)
{
    return inColumn(record.bib);
}

QString timeOf(const RecordedTime& record)
{
    return record.time;
}

QString pairOf(const RecordedTime& record)
{
    return bibOf(record) + u',' + record.time;
}

void write(
    const StopwatchState& state, const QString& folder, const QString& name, QString (*lineOf)(const RecordedTime&))
{
    QStringList lines;
    for (const RecordedTime& record : state.recorded)
        lines.append(lineOf(record));
    platform::makeFolder(folder); // the main program may never have run here
    platform::writeLines(platform::joined(folder, name), lines);
}

}

void exportRecords(const StopwatchState& state, const QString& folder)
{
    if (state.recorded.empty())
        throw platform::Failure(text::nothingWasRecorded);
    if (state.modeCaptura != CaptureMode::times)
        write(state, folder, "dorsales-Ravod.txt", bibOf);
    if (state.modeCaptura != CaptureMode::bibs)
        write(state, folder, "Tiempos-Ravod.txt", timeOf);
    if (state.modeCaptura == CaptureMode::bibsAndTimes)
        write(state, folder, "dorsales-Tiempos-Ravod.txt", pairOf);
    gravaSortides(state, folder);
}

void gravaSortides(const StopwatchState& state, const QString& folder)
{
    if (state.modeCaptura == CaptureMode::bibsAndTimes)
        write(state, folder, files::startTimes, pairOf);
}

}
