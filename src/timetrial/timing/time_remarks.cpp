#include "timetrial/timing/time_remarks.h"

#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/timing/crossings.h"

namespace timetrial {

bool isTimedByHour(const Trial& trial, const Starter& starter)
{
    const auto start = starter.start(trial.serieActual()), arrival = starter.arrival(trial.at());
    const auto time = arrival ? starter.time(trial.at()) : std::nullopt;
    const DadesCRI data = DadesCRI::read(trial);
    const bool isByBoth = start && data.isFromZero(*start) && arrival >= data.firstStart();
    return time && (data.isTimeOfDay(*time) || isByBoth);
}

QString doubtAbout(const Trial& trial, const Starter& starter)
{
    if (!starter.arrival(trial.at()))
        return {};
    if (!starter.time(trial.at()))
        return text::arrivalBeforeStart.with(starter.dorsal);
    if (isTimedByHour(trial, starter))
        return text::timeReadsHour;
    const auto start = starter.start(trial.serieActual());
    if (!start && !trial.track())
        return text::timeWithoutStart.with(starter.dorsal);
    // A finish that a file of starts had, too, may have become his start.
    return crossingAt(trial, starter, trial.at(), *starter.arrival(trial.at())) == Crossing::departure
        ? text::arrivalBehindStart.with(starter.dorsal, trial.shown(start))
        : QString();
}

QString remarkOn(const Trial& trial, std::optional<RaceTime> former, const Starter& now)
{
    if (!former || former == now.arrival(trial.at()))
        return doubtAbout(trial, now);
    if (now.time(trial.at()))
        return oneRemark({text::arrivalWasReplaced.with(now.dorsal, trial.shown(former)), doubtAbout(trial, now)});
    const platform::Text& lost = now.arrival(trial.at()) ? text::arrivalWasLost : text::crossedTooEarly;
    return lost.with(now.dorsal, trial.shown(former));
}

QString remarkOnOtherArrivals(std::span<const FormerOf> formers, racedata::TimingPoint at)
{
    QStringList changed, lost;
    for (const auto& [starter, former] : formers)
        if (const auto now = starter->arrival(at); now != former)
            (now ? changed : lost).append(QString::number(starter->dorsal));
    const auto told = [](const platform::Text& remark, QStringList& dorsals) {
        dorsals.removeDuplicates();
        return dorsals.isEmpty() ? QString() : remark.with(dorsals.join(", "));
    };
    return oneRemark({told(text::otherArrivalWithStart, changed), told(text::noArrivalWithStart, lost)});
}

QString remarkOnReturn(racedata::Status former, const Starter& now)
{
    const bool hasReturned = former == racedata::Status::withdrawn && now.retirat != former;
    return hasReturned ? text::hadWithdrawn.with(now.dorsal) : QString();
}

}
