#include "timetrial/start/start_data.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "timetrial/under_way.h"

#include <algorithm>

namespace timetrial {

using platform::numberLine;

namespace {

const QString stem = "datosCRI";

platform::Items itemsOf(const QString& path)
{
    return platform::Items(platform::linesIn(path));
}

QString intervalText(std::optional<RaceTime> interval)
{
    return interval ? interval->text() : QString(8, u' ');
}

QString leftOverFile(const Trial& trial)
{
    return trial.race().file("desaparell.txt");
}

}

QStringList startDataFiles()
{
    return {files::startData, stem + "2.dat"};
}

DadesCRI DadesCRI::read(const Trial& trial, int serie)
{
    if (trial.track())
        return {};
    const platform::Items lines = itemsOf(trial.race().file(startDataFiles().at(serie == 2 ? 1 : 0)));
    return {racedata::hourIn(lines.text(0)), RaceTime::parse(lines.text(1)), RaceTime::parse(lines.text(2)),
        lines.number(3), lines.number(4) == 1, racedata::hourIn(lines.text(5))};
}

void DadesCRI::write(const QString& path) const
{
    platform::writeLines(path,
        {hourText(horaPrimeraSortida).leftJustified(5), intervalText(intervalSortida), intervalText(intervalUltims),
            numberLine(nombreUltims), numberLine(sortidaHoraRavod), hourText(horaRavod).leftJustified(5)});
}

racedata::StartIntervals DadesCRI::intervals(const Trial& trial) const
{
    return {
        intervalSortida.value_or(RaceTime()), intervalUltims.value_or(RaceTime()), nombreUltims, startGroups(trial)};
}

DadesCRI DadesCRI::putOffTo(std::optional<RaceTime> hour) const
{
    DadesCRI data = *this;
    data.horaPrimeraSortida = hour;
    if (hour && sortidaHoraRavod && horaRavod == horaPrimeraSortida)
        data.horaRavod = hour;
    return data;
}

std::optional<RaceTime> DadesCRI::readingAt(RaceTime timeOfDay) const
{
    if (!horaPrimeraSortida || firstStart() == RaceTime())
        return {};
    const RaceTime behind = *horaPrimeraSortida - firstStart();
    return behind < firstStart() ? std::optional(std::max(timeOfDay - behind, RaceTime())) : std::nullopt;
}

void desaDadesCRI(const Trial& trial, const DadesCRI& data)
{
    const bool isOtherClock = data.sortidaHoraRavod != DadesCRI::read(trial).sortidaHoraRavod;
    // Last the one that is read again: where the copy fails, nothing has changed.
    data.write(platform::joined(trial.race().installation().folders().impresio, stem + ".dat"));
    data.write(trial.fileOfSerie(stem));
    if (isOtherClock)
        forgetStopped(trial); // the starts no longer count by it
}

QString hourText(std::optional<RaceTime> hour)
{
    return hour ? hour->text().chopped(3) : QString();
}

racedata::StartGroups startGroups(const Trial& trial)
{
    const int size = trial.groupSize();
    return {size, size > 0 && itemsOf(leftOverFile(trial)).number(0, 1) == 1};
}

void setLeftOverFirst(const Trial& trial, bool first)
{
    platform::writeLines(leftOverFile(trial), {numberLine(first)});
}

}
