#include "timetrial/exchange/point_files.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/timing/arrival_file.h"
#include "timetrial/texts.h"

namespace timetrial {

namespace {

QString theirs(const QString& folder, const QString& file)
{
    return platform::joined(folder, platform::nameOf(file));
}

}

PointFiles PointFiles::of(const Trial& trial)
{
    const int point = trial.puntControl();
    return {trial.race().file(point == 0 ? QString("final.dat") : QString("intermedio%1.dat").arg(point)),
        racedata::arrivalFile(trial.race(), trial.at()).path()};
}

PointFiles writeOwnTimes(const Trial& trial)
{
    const QStringList lines = timeLines(trial);
    if (lines.isEmpty())
        throw platform::Failure(text::nothingToSend);
    const PointFiles files = PointFiles::of(trial);
    platform::writeLines(files.times, lines);
    return files;
}

void copyTo(const QString& folder, const PointFiles& files)
{
    common::demandReachable(folder);
    platform::copyFile(files.times, theirs(folder, files.times));
    // Without any, those of an earlier time must not travel on.
    if (platform::exists(files.arrivals))
        platform::copyFile(files.arrivals, theirs(folder, files.arrivals));
    else
        platform::removeFile(theirs(folder, files.arrivals));
}

ReceivedPoint readFrom(const QString& folder, const PointFiles& files, bool atFinish)
{
    ReceivedPoint received;
    received.timesAsSent = common::bytesThere(folder, platform::nameOf(files.times));
    received.times = readTimes(platform::linesIn(theirs(folder, files.times)), atFinish);
    if (received.times.times.empty())
        throw platform::Failure(text::noTimesInFile.with(theirs(folder, files.times)));
    received.arrivals = platform::readBytes(theirs(folder, files.arrivals));
    return received;
}

QStringList timesGoing(const Trial& trial, const ReceivedPoint& received)
{
    return bibsLosingTime(trial, received.times.times)
        + (received.arrivals ? waitingOnlyHere(trial, trial.at(), *received.arrivals) : QStringList());
}

QStringList takeReceived(Trial& trial, const ReceivedPoint& received)
{
    const PointFiles files = PointFiles::of(trial);
    const QStringList unknown = takeTimes(trial, received.times.times, [&] {
        if (received.arrivals)
            platform::writeBytes(files.arrivals, *received.arrivals);
    });
    platform::writeBytes(files.times, received.timesAsSent);
    return unknown;
}

}
