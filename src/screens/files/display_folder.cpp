#include "screens/files/display_folder.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

namespace screens {

using platform::joined;
using platform::numberLine;

namespace {

/// What was written in one step needs no wait for the disk: it can be made again.
void writeLines(const QString& folder, const QString& name, const QStringList& lines)
{
    platform::writeRenewable(joined(folder, name), platform::bytesOf(lines));
}

/// Nothing when there are fewer: somebody else's program may still be writing.
std::optional<QStringList> wholeLines(const QString& folder, const QString& name, qsizetype count)
{
    auto lines = platform::readLines(joined(folder, name));
    if (!lines || lines->size() < count)
        return {};
    return lines;
}

int numberIn(const QString& line)
{
    return int(platform::leadingNumber(line));
}

QString settingsFile(int point)
{
    return point == 0 ? "configuracio Normal.dat" : "configuracio Intermitg.dat";
}

}

std::optional<ScreenState> ScreenState::read(const QString& folder)
{
    const auto lines = wholeLines(folder, files::screenState, 3);
    if (!lines)
        return {};
    return ScreenState{numberIn(lines->at(0)) == 1, numberIn(lines->at(1)), numberIn(lines->at(2)) == 1};
}

void ScreenState::write(const QString& folder) const
{
    writeLines(folder, files::screenState, {numberLine(hasNews), numberLine(at), numberLine(isToReload)});
}

std::optional<ScreenSettings> ScreenSettings::read(const QString& folder, int point)
{
    const auto lines = wholeLines(folder, settingsFile(point), 4);
    if (!lines)
        return {};
    return ScreenSettings{
        numberIn(lines->at(0)), numberIn(lines->at(1)) == 1, numberIn(lines->at(2)), numberIn(lines->at(3)) == 1};
}

void ScreenSettings::write(const QString& folder, int point) const
{
    writeLines(folder, settingsFile(point),
        {numberLine(layout), numberLine(isPublic), numberLine(colours), numberLine(showsArrivals)});
}

QString LastAndNext::named(int dorsal, const QString& surname, const QString& name)
{
    return QString("%1-%2 , %3").arg(dorsal).arg(surname, name);
}

std::optional<LastAndNext> LastAndNext::read(const QString& folder, racedata::TimingPoint at)
{
    const auto lines = wholeLines(folder, lastAndNextFile(at), 10);
    if (!lines)
        return {};
    LastAndNext riders;
    auto line = lines->begin();
    for (Arrived& rider : riders.arrived) {
        rider.rider = *line++;
        rider.time = *line++;
        rider.dorsal = numberIn(*line++);
    }
    for (Expected& rider : riders.expected) {
        rider.rider = *line++;
        rider.start = *line++;
    }
    return riders;
}

void LastAndNext::write(const QString& folder, racedata::TimingPoint at) const
{
    QStringList lines;
    for (const Arrived& rider : arrived)
        lines << rider.rider << rider.time << (rider.dorsal > 0 ? numberLine(rider.dorsal) : QString());
    for (const Expected& rider : expected)
        lines << rider.rider << rider.start;
    writeLines(folder, lastAndNextFile(at), lines);
}

QString lastAndNextFile(racedata::TimingPoint at)
{
    if (at.serie == 2)
        return "ultimo en llegar2.dat";
    return at.point > 0 ? QString("intermitg%1.dat").arg(at.point) : QString("ultimo en llegar.dat");
}

QString clockFile(int serie)
{
    return serie == 2 ? "CRI2.dat" : "CRI.dat";
}

}
