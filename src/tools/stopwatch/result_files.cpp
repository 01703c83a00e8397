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

ResultFiles exportRecords(const StopwatchState& state, const QString& folder)
{
    if (state.recorded.empty())
        throw platform::Failure(text::nothingWasRecorded);
    const bool takesBibs = state.modeCaptura != CaptureMode::times;
    const bool takesTimes = state.modeCaptura != CaptureMode::bibs;
    const struct {
        QString name;
        QString (*lineOf)(const RecordedTime&);
        bool isWritten;
    } all[] = {
        {"dorsales-Ravod.txt", bibOf, takesBibs},
        {"Tiempos-Ravod.txt", timeOf, takesTimes},
        {"dorsales-Tiempos-Ravod.txt", pairOf, takesBibs && takesTimes},
    };
    ResultFiles result;
    for (const auto& [name, lineOf, isWritten] : all) {
        if (isWritten) {
            write(state, folder, name, lineOf);
            result.written.append(name);
        } else if (platform::exists(platform::joined(folder, name))) {
            result.ofBefore.append(name);
        }
    }
    if (gravaSortides(state, folder))
        result.written.append(files::startTimes);
    return result;
}

bool gravaSortides(const StopwatchState& state, const QString& folder)
{
    const bool takesBoth = state.modeCaptura == CaptureMode::bibsAndTimes;
    if (takesBoth)
        write(state, folder, files::startTimes, pairOf);
    return takesBoth;
}

}
