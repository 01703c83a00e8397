#include "timetrial/start/starts_by_clock.h"

#include "common/race/start_file.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/under_way.h"
#include "tools/texts.h"

#include <algorithm>

namespace timetrial {

RaceTime earliestStart(const Trial& trial)
{
    if (trial.track())
        return {};
    std::optional<RaceTime> earliest;
    for (const Row& row : trial.startList())
        if (const auto start = row->start(trial.serieActual()); start && (!earliest || start < earliest))
            earliest = start;
    return earliest ? *earliest : DadesCRI::read(trial).firstStart();
}

QString remarkOnHour(const Trial& trial)
{
    if (clockReading(trial))
        return text::startsStayWhileClockRuns.with(text::posarRetardAUnaSortida);
    const DadesCRI data = DadesCRI::read(trial);
    const RaceTime hour = data.horaPrimeraSortida.value_or(RaceTime());
    const bool isBehind = data.readingAt(hour).value_or(hour) != hour;
    return oneRemark(
        {isBehind ? text::chronometerGivesHour.with(earliestStart(trial).text(), hourText(hour)) : QString(),
            remarkOnStartClock(trial)});
}

QString remarkOnRunningClock(const Trial& trial)
{
    const DadesCRI data = DadesCRI::read(trial);
    const auto started = common::ClockStart::read(trial.clockFile());
    const bool readsHour = data.readingAt(data.firstStart()).has_value();
    // When it was set going it read something nearer to 0 than to the hour.
    const bool isFromZero = started && started->reading < started->instant - started->reading;
    return readsHour && isFromZero ? text::clockCountsFromZero : QString();
}

QString remarkOnStartClock(const Trial& trial)
{
    const QString file = platform::joined(trial.race().installation().folders().unitat, common::startHourName);
    const QString given = platform::linesIn(file).value(0).left(5);
    if (given.isEmpty() || given == hourText(DadesCRI::read(trial).horaPrimeraSortida))
        return {};
    return text::startClockHasOtherHour.with(
        given, QString(text::desarLlistaSortidaProgramaSortidesRavod).simplified());
}

bool isFirstLikelyLeaving(const Trial& trial, RaceTime timeOfDay)
{
    const DadesCRI data = DadesCRI::read(trial);
    if (!data.horaPrimeraSortida || data.firstStart() != RaceTime())
        return false;
    const RaceTime sinceHour = timeOfDay - *data.horaPrimeraSortida;
    const RaceTime untilFirst = earliestStart(trial) - sinceHour;
    return untilFirst.magnitude() < sinceHour.magnitude();
}

bool isLikelyGoingOnBy(const common::ClockStart& stopped, const Trial& trial, RaceTime timeOfDay)
{
    const std::optional<RaceTime> hour = DadesCRI::read(trial).horaPrimeraSortida;
    const RaceTime first = earliestStart(trial);
    const auto hasArrived = [&](const Row& starter) { return starter->arrival({trial.serieActual()}).has_value(); };
    return std::ranges::any_of(trial.startList(), hasArrived)
        || (hour && (stopped.zeroHour() + first - *hour).magnitude() < (timeOfDay + first - *hour).magnitude());
}

}
