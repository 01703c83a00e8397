#include "timetrial/timing/chronometer_lines.h"

#include "platform/failure.h"
#include "timetrial/texts.h"
#include "timetrial/timing/recalculated_times.h"

#include <QScopeGuard>

#include <algorithm>

namespace timetrial {

using capture::AlgeLine;
using platform::Failure;

namespace {

/// A chronometer begins again at midnight, the race clock goes on to 24 hours and more.
RaceTime onRaceClock(const Timekeeper& timekeeper, RaceTime timeOfDay)
{
    constexpr RaceTime nearMidnight = RaceTime::ofSeconds(23 * 3600);
    constexpr RaceTime halfADay = RaceTime::ofSeconds(12 * 3600);
    const RaceTime reading = timekeeper.clock().reading().value_or(RaceTime());
    while (reading > nearMidnight && reading - timeOfDay > halfADay)
        timeOfDay += common::wholeDay;
    return timeOfDay;
}

/// Who carries the bib, and of a group also his neighbours in the list who were to start with him.
std::vector<Starter*> leavingWith(const Trial& trial, Starters& starters, int dorsal)
{
    std::vector<Starter*> leaving = trial.carrying(starters, dorsal);
    const int serie = trial.serieActual();
    const int group = serie == 0 ? trial.groupSize() : 0;
    if (group == 0 || leaving.empty())
        return leaving;
    const auto list = racedata::startListOf(starters, serie);
    const int own = int(std::ranges::find(list, leaving.front()) - list.begin());
    for (int place = std::max(own - group + 1, 0); place <= own + group && place < int(list.size()); ++place)
        if (place != own && list[size_t(place)]->start(serie) == list[size_t(own)]->start(serie))
            leaving.push_back(list[size_t(place)]);
    return leaving;
}

/// His time follows, should he have arrived already. Gives what the operator must know.
QString takeStart(Trial& trial, int dorsal, RaceTime start)
{
    return trial.change([&](Starters& starters) {
        const int serie = trial.serieActual();
        QStringList remarks;
        std::vector<Starter*> started;
        for (Starter* starter : leavingWith(trial, starters, dorsal)) {
            const auto arrival = starter->time({serie}) ? starter->arrival({serie}) : std::nullopt;
            const bool hadArrived = arrival && *arrival < start;
            if (hadArrived && starter->hasStarted(serie)) {
                remarks.append(text::startAfterArrival.with(starter->dorsal));
                continue;
            }
            if (hadArrived) // before anybody saw him leave: the arrival was somebody else's
                remarks.append(text::arrivalWasLost.with(starter->dorsal, trial.shown(arrival)));
            starter->setStart(serie, start);
            starter->markStarted(serie);
            started.push_back(starter);
        }
        remarks.append(recalculaTemps(trial, started));
        return oneRemark(remarks);
    });
}

/// If the list has the time, any other arrival stays. Gives the same.
QString cancelFinish(Timekeeper& timekeeper, int dorsal, RaceTime time)
{
    const CapturedList& list = timekeeper.list();
    if (const auto* captured = list.capturedFor(dorsal, time))
        return timekeeper.giveDorsal(captured->numEntrada, 0).remark;
    const bool isListed = list.has(time);
    Trial& trial = timekeeper.trial();
    QStringList remarks;
    remarks.append(trial.change([&](Starters& starters, platform::Transaction&) {
        for (Starter* starter : trial.carrying(starters, dorsal)) {
            const auto arrival = starter->arrival(trial.at());
            if (isListed && arrival != time)
                continue;
            if (arrival)
                remarks.append(text::timeWentFromBib.with(dorsal));
            racedata::desaTempsCorredor(*starter, trial.at(), {}, trial.totalRule());
        }
    }));
    remarks.removeDuplicates();
    return oneRemark(remarks);
}

Taken interpret(Timekeeper& timekeeper, const AlgeLine& line, bool everyChannelFinishes)
{
    Trial& trial = timekeeper.trial();
    const auto time = [&] { return onRaceClock(timekeeper, *line.time()); };
    const bool namesStarter = trial.starting(line.dorsal()) != nullptr;
    switch (line.impulse(everyChannelFinishes)) {
    case AlgeLine::Impulse::finish:
        return timekeeper.takeImpulse(time());
    case AlgeLine::Impulse::start:
        if (namesStarter)
            return {.remark = takeStart(trial, line.dorsal(), trial.cut(time())), .isFinish = false};
        break;
    case AlgeLine::Impulse::cancelledFinish:
        if (namesStarter)
            return {.remark = cancelFinish(timekeeper, line.dorsal(), trial.cut(time())), .isFinish = false};
        break;
    case AlgeLine::Impulse::none:
        break;
    }
    return {.isFinish = false};
}

}

Taken tractament(Timekeeper& timekeeper, const AlgeLine& line, bool everyChannelFinishes)
{
    // The clock is the first to hear of it, as it starts from this very moment; a start of nobody does not count.
    const Trial& trial = timekeeper.trial();
    TrialClock& clock = timekeeper.clock();
    const auto time = line.time();
    const bool isOnStartChannel = !everyChannelFinishes && line.channel() == 0;
    const bool counts
        = !isOnStartChannel || (line.impulse() == AlgeLine::Impulse::start && trial.starting(line.dorsal()));

    // A log or a clock file that cannot be written must not cost the time.
    QString trouble;
    try {
        if (clock.state() == TrialClock::State::armed && time && counts)
            clock.startFrom(*time);
        captureLog(trial).append(line);
    } catch (const Failure& failure) {
        trouble = failure.message();
    }
    Taken taken = interpret(timekeeper, line, everyChannelFinishes);
    taken.remark = oneRemark({taken.remark, trouble});
    return taken;
}

Taken reuse(Timekeeper& timekeeper, const AlgeLine& line, int dorsal, bool everyChannelFinishes)
{
    const AlgeLine corrected = line.givenTo(dorsal);
    captureLog(timekeeper.trial()).append(corrected);
    const int awaited = timekeeper.dorsal();
    timekeeper.awaitDorsal(dorsal);
    const auto restore = qScopeGuard([&] { timekeeper.awaitDorsal(awaited); });
    return interpret(timekeeper, corrected, everyChannelFinishes);
}

platform::RecordFile<AlgeLine> captureLog(const Trial& trial)
{
    return capture::captureLog(trial.fileOfSerie("entradaALGE"));
}

QString chronometerSetupFile(const common::Race& race)
{
    return race.file("configTimny.dat");
}

}
