#include "timetrial/timing/timekeeper.h"

#include "platform/failure.h"
#include "racedata/entries/registration.h"
#include "timetrial/texts.h"
#include "timetrial/timing/corrections.h"

#include <QScopeGuard>

#include <algorithm>

namespace timetrial {

using capture::AlgeLine;
using platform::Failure;

namespace {

const QString clockStem = "CRI";

/// A mistyped bib takes the time of a rider who has arrived, so the one he had is told.
QString remarkOn(const Trial& trial, std::optional<RaceTime> former, const Starter& now)
{
    if (!former || former == now.arrival(trial.at()))
        return doubtAbout(trial, now);
    const platform::Text& remark = now.time(trial.at()) ? text::arrivalWasReplaced : text::arrivalWasLost;
    return remark.with(now.dorsal, trial.shown(former));
}

}

Timekeeper::Timekeeper(Trial& trial, const platform::Clock& clock)
    : trial_(trial)
    , computer_(clock)
    , serieOfClock_(trial.serieActual())
    , clock_(trial.fileOfSerie(clockStem), clock)
{
    reopen();
}

void Timekeeper::pressStart(bool timyIsConnected)
{
    stoppedAt_.reset();
    if (clock_.state() == TrialClock::State::armed && !arrivals_.empty())
        clock_.startFrom(RaceTime::storedOrZero(arrivals_.back().tempsEntrada));
    else if (clock_.state() == TrialClock::State::stopped && timyIsConnected && !trial_.track())
        clock_.arm();
    else
        clock_.start();
}

void Timekeeper::stopClock()
{
    const auto reading = clock_.reading();
    clock_.stop();
    stoppedAt_ = reading;
}

void Timekeeper::cancelRide()
{
    clock_.stop();
    stoppedAt_.reset();
}

void Timekeeper::choosePoint(int point)
{
    last_.write(trial_);
    trial_.choosePoint(point);
    reopen();
}

void Timekeeper::reopen()
{
    if (std::exchange(serieOfClock_, trial_.serieActual()) != trial_.serieActual())
        clock_ = TrialClock(trial_.fileOfSerie(clockStem), computer_);
    arrivals_ = arrivalFile(trial_.race(), trial_.at()).read();
    last_ = LastArrivals::read(trial_);
    replaced_.clear();
    dorsal_ = 0;
}

Taken Timekeeper::takeReading(RaceTime reading)
{
    const CapturedTime captured{dorsal_, reading};
    return registraTemps({&captured, 1});
}

Taken Timekeeper::takeTyped(RaceTime time)
{
    if (!awaited())
        throw Failure(dorsal_ > 0 ? text::bibNotInStartOrder.with(dorsal_) : QString(text::typedTimeNeedsBib));
    const CapturedTime typed{dorsal_, time};
    const Taken taken = give({&typed, 1});
    dorsal_ = 0;
    return taken;
}

Taken Timekeeper::registraTemps(std::span<const CapturedTime> times)
{
    listTimes(times);
    // From here on the list has them with their bibs, and the next time is somebody else's.
    dorsal_ = 0;
    return give(times);
}

void Timekeeper::listTimes(std::span<const CapturedTime> times)
{
    std::vector<RegistreArribada> records;
    for (const CapturedTime& captured : times)
        records.push_back(
            {int(arrivals_.size() + records.size()) + 1, captured.dorsal <= racedata::highestBib ? captured.dorsal : 0,
                trial_.cut(captured.time).textWithThousandths()});
    arrivalFile(trial_.race(), trial_.at()).append(records);
    arrivals_.insert(arrivals_.end(), records.begin(), records.end());
}

Taken Timekeeper::giveDorsal(int numEntrada, int dorsal)
{
    if (dorsal > 0 && !trial_.starting(dorsal))
        throw Failure(text::bibNotInStartOrder.with(dorsal));
    std::vector<RegistreArribada> changed = arrivals_;
    const auto arrival = std::find_if(
        changed.begin(), changed.end(), [&](const RegistreArribada& each) { return each.numEntrada == numEntrada; });
    if (arrival == changed.end())
        throw Failure(text::capturedTimeIsGone);
    const RegistreArribada former = *arrival;
    arrival->dorsalEntrada = dorsal;
    const CapturedTime given{dorsal, RaceTime::storedOrZero(arrival->tempsEntrada)};
    arrivalFile(trial_.race(), trial_.at()).rewrite(changed);
    arrivals_ = std::move(changed);

    const QString lost = former.dorsalEntrada == dorsal ? QString() : takeBack(former);
    Taken taken = give({&given, 1});
    taken.remark = QStringList{lost, taken.remark}.join(u' ').trimmed();
    return taken;
}

/// The time was never his. The one that he had before counts again; one that he got since then stays.
QString Timekeeper::takeBack(const RegistreArribada& arrival)
{
    const int dorsal = arrival.dorsalEntrada;
    const RaceTime time = RaceTime::storedOrZero(arrival.tempsEntrada);
    // Where both races of a trial have the bib, it may be the rider of the race that is not in work.
    const auto hasIt = [&](const Starter& starter) {
        return dorsal > 0 && starter.dorsal == dorsal && starter.arrival(trial_.at()) == time;
    };
    if (std::ranges::none_of(trial_.starters(), hasIt))
        return {};
    const auto earlier = arrivalBefore(dorsal, time);
    trial_.change([&](Starters& starters, platform::Transaction&) {
        for (Starter& starter : starters)
            if (hasIt(starter))
                racedata::desaTempsCorredor(starter, trial_.at(), earlier, trial_.totalRule());
    });
    if (earlier)
        return text::earlierTimeCountsAgain.with(dorsal, trial_.shown(earlier));
    if (last_.ultimArribat == dorsal)
        last_ = {0, last_.penultimArribat};
    return text::timeWentFromBib.with(dorsal);
}

std::optional<RaceTime> Timekeeper::arrivalBefore(int dorsal, RaceTime time) const
{
    const auto replaced = replaced_.find({dorsal, time});
    if (replaced != replaced_.end() && replaced->second) {
        const bool isOthers = std::ranges::any_of(arrivals_, [&](const RegistreArribada& each) {
            return each.dorsalEntrada != dorsal && RaceTime::parse(each.tempsEntrada) == replaced->second;
        });
        if (!isOthers)
            return replaced->second;
    }
    const auto other = std::find_if(arrivals_.rbegin(), arrivals_.rend(),
        [&](const RegistreArribada& each) { return each.dorsalEntrada == dorsal; });
    return other == arrivals_.rend() ? std::nullopt : RaceTime::parse(other->tempsEntrada);
}

Taken Timekeeper::give(std::span<const CapturedTime> times)
{
    const auto isStarting
        = [this](const CapturedTime& captured) { return trial_.starting(captured.dorsal) != nullptr; };
    QStringList remarks;
    for (const CapturedTime& captured : times)
        if (captured.dorsal > 0 && !isStarting(captured))
            remarks.append(text::timeOfUnknownBibStays.with(captured.dorsal));

    int dorsal = 0;
    if (std::ranges::any_of(times, isStarting)) {
        const racedata::TotalRule rule = trial_.totalRule();
        LastArrivals last = last_;
        trial_.change([&](Starters& starters, platform::Transaction&) {
            const auto byDorsal = trial_.byDorsal(starters);
            for (const CapturedTime& captured : times) {
                const auto carriers = byDorsal.find(captured.dorsal);
                if (carriers == byDorsal.end())
                    continue;
                const Starter& first = *carriers->second.front();
                const auto former = first.arrival(trial_.at());
                if (const RaceTime time = trial_.cut(captured.time); former != time)
                    replaced_.insert_or_assign({captured.dorsal, time}, former);
                for (Starter* starter : carriers->second)
                    racedata::desaTempsCorredor(*starter, trial_.at(), trial_.cut(captured.time), rule);
                remarks.append(remarkOn(trial_, former, first));
                dorsal = captured.dorsal;
                if (first.time(trial_.at()).has_value() && dorsal != last.ultimArribat)
                    last = {last.ultimArribat, dorsal};
            }
        });
        last_ = last;
    }
    remarks.removeAll(QString());
    remarks.removeDuplicates();
    return {trial_.starting(dorsal), remarks.join(u' ')};
}

platform::RecordFile<AlgeLine> Timekeeper::captureLog() const
{
    return capture::captureLog(trial_.fileOfSerie("entradaALGE"));
}

Taken Timekeeper::tractament(const AlgeLine& line, bool everyChannelFinishes)
{
    // The clock is the first to hear of it, as it starts from this very moment; a start of nobody does not count.
    const auto time = line.time();
    const bool isOnStartChannel = !everyChannelFinishes && line.channel() == 0;
    const bool counts
        = !isOnStartChannel || (line.impulse() == AlgeLine::Impulse::start && trial_.starting(line.dorsal()));

    // A log or a clock file that cannot be written must not cost the time.
    QString trouble;
    try {
        if (clock_.state() == TrialClock::State::armed && time && counts)
            clock_.startFrom(*time);
        captureLog().append(line);
    } catch (const Failure& failure) {
        trouble = failure.message();
    }
    Taken taken = interpret(line, everyChannelFinishes);
    taken.remark = (taken.remark + u' ' + trouble).trimmed();
    return taken;
}

Taken Timekeeper::reuse(const AlgeLine& line, int dorsal, bool everyChannelFinishes)
{
    const AlgeLine corrected = line.givenTo(dorsal);
    captureLog().append(corrected);
    const int awaited = std::exchange(dorsal_, dorsal);
    const auto restore = qScopeGuard([&] { dorsal_ = awaited; });
    return interpret(corrected, everyChannelFinishes);
}

Taken Timekeeper::interpret(const AlgeLine& line, bool everyChannelFinishes)
{
    const bool namesStarter = trial_.starting(line.dorsal()) != nullptr;
    switch (line.impulse(everyChannelFinishes)) {
    case AlgeLine::Impulse::finish:
        return takeReading(onRaceClock(*line.time()));
    case AlgeLine::Impulse::start:
        if (namesStarter)
            takeStart(line.dorsal(), onRaceClock(*line.time()));
        break;
    case AlgeLine::Impulse::cancelledFinish:
        if (namesStarter)
            trial_.change([&](Starters& starters, platform::Transaction&) {
                for (Starter* starter : trial_.carrying(starters, line.dorsal()))
                    racedata::desaTempsCorredor(*starter, trial_.at(), {}, trial_.totalRule());
            });
        break;
    case AlgeLine::Impulse::none:
        break;
    }
    return {.isFinish = false};
}

void Timekeeper::takeStart(int dorsal, RaceTime start)
{
    const int serie = trial_.serieActual();
    const int group = serie == 0 ? trial_.groupSize() : 0;
    trial_.change([&](Starters& starters, platform::Transaction&) {
        std::vector<Starter*> leaving = trial_.carrying(starters, dorsal);
        if (group > 0 && !leaving.empty()) {
            // His group: the neighbours in the list who were to start with him.
            const auto list = racedata::startListOf(starters, serie);
            const int own = int(std::find(list.begin(), list.end(), leaving.front()) - list.begin());
            for (int place = std::max(own - group + 1, 0); place <= own + group && place < int(list.size()); ++place)
                if (list[size_t(place)]->start(serie) == list[size_t(own)]->start(serie))
                    leaving.push_back(list[size_t(place)]);
        }
        for (Starter* starter : leaving) {
            starter->setStart(serie, start);
            starter->markStarted(serie);
        }
    });
}

/// A chronometer begins again at midnight, the race clock goes on to 24 hours and more.
RaceTime Timekeeper::onRaceClock(RaceTime timeOfDay) const
{
    constexpr RaceTime nearMidnight = RaceTime::ofSeconds(23 * 3600);
    constexpr RaceTime halfADay = RaceTime::ofSeconds(12 * 3600);
    const RaceTime reading = clock_.reading().value_or(RaceTime());
    while (reading > nearMidnight && reading - timeOfDay > halfADay)
        timeOfDay += common::wholeDay;
    return timeOfDay;
}

QString chronometerSetupFile(const common::Race& race)
{
    return race.file("configTimny.dat");
}

}
