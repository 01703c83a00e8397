#include "timetrial/under_way.h"

#include "common/values/dates.h"
#include "platform/files/paths.h"
#include "racedata/timing/arrival_file.h"
#include "timetrial/start/start_data.h"

#include <algorithm>

namespace timetrial {

using common::ClockStart;

namespace {

QDate today(const Trial& trial)
{
    return trial.computerClock().now().date();
}

RaceTime timeOfDay(const Trial& trial)
{
    return RaceTime(trial.computerClock().now().time());
}

bool isDayOfRace(const Trial& trial)
{
    return trial.race().record().day() == today(trial);
}

/// It holds the day where a clock file has the hour.
QString stoppedClockFile(const Trial& trial)
{
    return trial.fileOfSerie("stoppedCRI");
}

}

std::optional<RaceTime> clockReading(const Trial& trial)
{
    return common::RaceClock(trial.clockFile(), trial.computerClock()).reading();
}

std::optional<RaceTime> readingOnTheRoad(const Trial& trial)
{
    const auto reading = clockReading(trial);
    if (reading || !ridersLeaveByHour(trial))
        return reading;
    const auto stopped = stoppedUnderWay(trial);
    return stopped ? std::optional(stopped->readingAt(timeOfDay(trial))) : std::nullopt;
}

std::optional<ClockStart> clockStartOfToday(const Trial& trial)
{
    const auto started = isDayOfRace(trial) ? ClockStart::read(trial.clockFile()) : std::nullopt;
    // The file has no date, but nobody sets a clock going ahead.
    const bool isOfToday = started && (ridersLeaveByHour(trial) || started->zeroHour() <= timeOfDay(trial));
    return isOfToday ? started : std::nullopt;
}

bool ridersLeaveByHour(const Trial& trial)
{
    return isDayOfRace(trial) && DadesCRI::read(trial).sortidaHoraRavod;
}

bool isUnderWay(const Trial& trial)
{
    const int serie = trial.serieActual();
    const auto wasSeen = [&, now = readingOnTheRoad(trial)](const Row& starter) {
        const auto start = starter->start(serie);
        return (start && start <= now) || starter->hasStarted(serie) || starter->arrival({serie})
            || starter->arrival(trial.at());
    };
    // A chip that was read as its rider left is only in the list of the finish; on the track all events share that.
    const auto wasCaptured
        = [&](const racedata::RegistreArribada& each) { return trial.starting(each.dorsalEntrada) != nullptr; };
    return std::ranges::any_of(trial.startList(), wasSeen)
        || (!trial.track() && std::ranges::any_of(racedata::arrivalFile(trial.race(), {serie}).read(), wasCaptured));
}

std::optional<ClockStart> stoppedUnderWay(const Trial& trial)
{
    // A race that was broken off may be ridden on another day.
    const auto stopped = ClockStart::read(stoppedClockFile(trial));
    const bool wasToday = stopped && stopped->hour == common::storedDate(today(trial));
    return wasToday ? stopped : std::nullopt;
}

void noteStopped(const Trial& trial, const ClockStart& ran)
{
    ClockStart{ran.instant, ran.reading, common::storedDate(today(trial))}.write(stoppedClockFile(trial));
}

void forgetStopped(const Trial& trial)
{
    platform::removeFile(stoppedClockFile(trial));
}

}
