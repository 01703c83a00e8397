#include "timetrial/timing/timekeeper.h"

#include "platform/attempted.h"
#include "racedata/entries/registration.h"
#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/timing/crossings.h"

#include <QScopeGuard>

#include <algorithm>
#include <ranges>

namespace timetrial {

using capture::AlgeLine;
using platform::Failure;
using racedata::FormerArrival;

namespace {

const RegistreArribada* capturedFor(int dorsal, RaceTime time, const std::vector<RegistreArribada>& list)
{
    const auto found = std::ranges::find_if(list, [&](const RegistreArribada& each) {
        return each.dorsalEntrada == dorsal && RaceTime::parse(each.tempsEntrada) == time;
    });
    return found == list.end() ? nullptr : &*found;
}

}

Timekeeper::Timekeeper(Trial& trial, const platform::Clock& clock)
    : trial_(trial)
    , computer_(clock)
    , serieOfClock_(trial.serieActual())
    , clock_(trial.clockFile(), clock)
    , leftOut_(trial)
{
    reopen();
}

bool Timekeeper::catchUp()
{
    const bool hasOtherClock = clock_.catchUp();
    return list_->catchUp() || hasOtherClock;
}

void Timekeeper::pressStart(bool timyIsConnected, std::optional<RaceTime> hour)
{
    const RaceTime pressedAt = hour.value_or(clock_.timeOfDay());
    stoppedAt_.reset();
    if (clock_.state() == TrialClock::State::armed && !arrivals().empty())
        clock_.startFrom(RaceTime::storedOrZero(arrivals().back().tempsEntrada));
    else if (clock_.state() == TrialClock::State::stopped && timyIsConnected && !trial_.track())
        clock_.arm();
    else
        startByComputer(pressedAt);
}

void Timekeeper::startByComputer(RaceTime hour)
{
    const bool isSetByHand = clock_.shown() > RaceTime();
    clock_.start(hour); // before any file is read: the first rider may be leaving
    if (isSetByHand)
        return;
    if (const auto reading = DadesCRI::read(trial_).readingAt(clock_.timeOfDay()))
        clock_.startFrom(*reading);
}

void Timekeeper::beginWithFirstRider()
{
    clock_.startFrom(earliestStart(trial_) + *clock_.reading());
}

std::optional<common::ClockStart> Timekeeper::stoppedBefore(bool timyIsConnected) const
{
    const bool beginsAtZero = clock_.state() == TrialClock::State::stopped && !timyIsConnected
        && clock_.shown() == RaceTime() && !DadesCRI::read(trial_).readingAt(clock_.timeOfDay());
    return beginsAtZero ? trial_.stoppedUnderWay() : std::nullopt;
}

void Timekeeper::goOnBy(const common::ClockStart& stopped)
{
    clock_.startFrom(stopped.readingAt(clock_.timeOfDay()));
}

void Timekeeper::stopClock()
{
    const auto reading = clock_.reading();
    if (reading && isUnderWayAt(*reading))
        trial_.goOnBy(clock_.started());
    else if (reading && trial_.ridersLeaveByHour()) // else an earlier one may still be that of the race
        trial_.goOnBy({});
    clock_.stop();
    stoppedAt_ = reading;
}

bool Timekeeper::isUnderWayAt(RaceTime reading) const
{
    const RaceTime first = earliestStart(trial_);
    if (trial_.track())
        return false;
    if (trial_.ridersLeaveByHour())
        return first <= reading;
    // A clock that counts from the first start may have been set going too soon: only the second one tells.
    return std::ranges::any_of(trial_.startList(), [&](const Row& starter) {
        const auto start = starter->start(trial_.serieActual());
        const auto arrival = starter->arrival({trial_.serieActual()});
        return (arrival && *arrival <= reading) || (start && first < *start && *start <= reading);
    });
}

void Timekeeper::cancelRide()
{
    clock_.stop();
    stoppedAt_.reset();
}

void Timekeeper::choosePoint(int point)
{
    if (!list_->isStored())
        give();
    removeMarks();
    trial_.choosePoint(point);
    reopen();
}

void Timekeeper::reopen()
{
    if (std::exchange(serieOfClock_, trial_.serieActual()) != trial_.serieActual())
        clock_ = TrialClock(trial_.clockFile(), computer_);
    list_.emplace(arrivalFile(trial_.race(), trial_.at()));
    // All events of the track share one list, so nobody can tell whose rider was to get it.
    if (trial_.track())
        list_->forgetDue([](const CapturedList::Due&) { return true; });
    last_ = LastArrivals::read(trial_);
    dorsal_ = 0;
}

void Timekeeper::renewLastArrivals()
{
    if (trial_.track())
        return;
    last_ = LastArrivals::read(trial_); // another computer may have timed the last one
    last_.write(trial_);
}

Taken Timekeeper::takeReading(RaceTime reading)
{
    const CapturedTime captured{dorsal_, reading};
    Taken taken = registraTemps({&captured, 1});
    if (captured.dorsal > racedata::highestBib) // the list has no room for it
        taken.unknown.append(QString::number(captured.dorsal));
    return taken;
}

Taken Timekeeper::takeTyped(RaceTime time)
{
    if (!awaited())
        throw Failure(dorsal_ > 0 ? text::bibNotInStartOrder.with(dorsal_) : QString(text::typedTimeNeedsBib));
    const CapturedTime typed{dorsal_, time};
    const Taken taken = give({&typed, 1});
    // A second computer may have renumbered him just now.
    if (taken.unknown.contains(QString::number(dorsal_)))
        throw Failure(text::bibNotInStartOrder.with(dorsal_));
    dorsal_ = 0;
    return taken;
}

Taken Timekeeper::registraTemps(std::span<const CapturedTime> times)
{
    listTimes(times, true);
    // From here on the list has them with their bibs, and the next time is somebody else's.
    dorsal_ = 0;
    return give();
}

void Timekeeper::listTimes(std::span<const CapturedTime> times, bool forRiders)
{
    std::vector<CapturedTime> cut(times.begin(), times.end());
    for (CapturedTime& captured : cut)
        captured.time = trial_.cut(captured.time);
    list_->add(cut, forRiders);
}

Taken Timekeeper::giveDorsal(int numEntrada, int dorsal)
{
    if (dorsal > 0 && !trial_.starting(dorsal))
        throw Failure(text::bibNotInStartOrder.with(dorsal));
    return completeDorsal(numEntrada, dorsal);
}

Taken Timekeeper::completeDorsal(int numEntrada, int dorsal)
{
    const size_t place = size_t(numEntrada) - 1;
    const int former = place < arrivals().size() ? arrivals()[place].dorsalEntrada : 0;
    list_->giveDorsal(numEntrada, dorsal);
    leftOut_.settle(former);
    return give();
}

Taken Timekeeper::give(std::span<const CapturedTime> times)
{
    try {
        list_->store();
        const Taken taken = giveToRiders(giftsOf(times));
        list_->settle();
        return taken;
    } catch (const Failure& failure) {
        if (!hasWaiting())
            throw;
        const platform::Text& told = list_->isStored() ? text::timesWaitForRiders : text::timesWaitForDisk;
        throw Failure(told.with(list_->waiting(), failure.message()));
    }
}

Taken Timekeeper::giveInterrupted()
{
    const auto isTimedAgain = [this](const CapturedList::Due& due) {
        const Row rider = trial_.starting(list_->timeOf(due).dorsalEntrada);
        return rider && due.formerDorsal == 0
            && std::ranges::any_of(arrivals() | std::views::drop(due.numEntrada), [&](const RegistreArribada& later) {
                   return later.dorsalEntrada == rider->dorsal
                       && RaceTime::parse(later.tempsEntrada) == rider->arrival(trial_.at());
               });
    };
    list_->forgetDue(isTimedAgain);
    return give();
}

/// The time that he had before counts again; one that he got since then stays.
QString Timekeeper::takeBack(Starters& starters, int dorsal, RaceTime time, LastArrivals& last)
{
    if (dorsal == 0 || capturedFor(dorsal, time, arrivals())) // twice, as of two riders abreast
        return {};
    const Starter* loser = nullptr;
    for (Starter& starter : starters)
        // Where both races of a trial have the bib, it may be the rider of the race that is not in work.
        if (starter.dorsal == dorsal) {
            if (const auto former = starter.formerArrivals.find(trial_.at()); former != starter.formerArrivals.end())
                std::erase_if(former->second, [&](const FormerArrival& each) { return each.arrival == time; });
            if (starter.arrival(trial_.at()) == time) {
                returnToFormer(starter, time);
                loser = &starter;
            }
        }
    if (!loser)
        return {};
    if (loser->time(trial_.at())) {
        const QString earlier = trial_.shown(loser->arrival(trial_.at()));
        return QString(text::earlierTimeCountsAgain.with(dorsal, earlier) + u' ' + doubtAbout(trial_, *loser))
            .trimmed();
    }
    if (last.ultimArribat == dorsal)
        last = {0, last.penultimArribat};
    return text::timeWentFromBib.with(dorsal);
}

void Timekeeper::returnToFormer(Starter& starter, RaceTime time) const
{
    const racedata::TimingPoint at = trial_.at();
    const auto reads = starter.chipReads.find(at);
    const bool isOfChip = reads != starter.chipReads.end() && std::ranges::count(reads->second.counting(), time) > 0;
    std::vector<FormerArrival>& remembered = starter.formerArrivals[at];
    FormerArrival former;
    if (isOfChip) {
        former.decided = reads->second.times.size(); // an official has spoken on it just now
    } else if (remembered.empty()) {
        former = listedWithout(time, starter);
    } else {
        former = remembered.back();
        remembered.pop_back();
    }

    const bool hasWithdrawn = former.hasWithdrawn || starter.retirat == racedata::Status::withdrawn;
    racedata::desaTempsCorredor(starter, at, former.arrival, trial_.totalRule());
    if (hasWithdrawn)
        starter.retirat = racedata::Status::withdrawn;
    if (reads != starter.chipReads.end()) {
        reads->second.decided = std::min(former.decided, reads->second.times.size());
        followChip(trial_, starter, at);
    }
}

FormerArrival Timekeeper::listedWithout(RaceTime time, const Starter& starter) const
{
    if (trial_.track())
        return {}; // all events share the list
    const auto own = std::ranges::find(arrivals(), time.textWithThousandths(), &RegistreArribada::tempsEntrada);
    for (const RegistreArribada& each : std::views::reverse(std::ranges::subrange(arrivals().begin(), own)))
        if (each.dorsalEntrada == starter.dorsal) {
            const RaceTime listed = RaceTime::storedOrZero(each.tempsEntrada);
            if (listed != time && !starter.hasRead(trial_.at(), listed))
                return {listed};
        }
    return {};
}

std::vector<Timekeeper::Gift> Timekeeper::giftsOf(std::span<const CapturedTime> times) const
{
    std::vector<Gift> gifts;
    for (const CapturedList::Due& due : list_->due()) {
        const RegistreArribada& listed = list_->timeOf(due);
        const int former = due.formerDorsal == listed.dorsalEntrada ? 0 : due.formerDorsal;
        gifts.push_back({{listed.dorsalEntrada, RaceTime::storedOrZero(listed.tempsEntrada)}, former});
    }
    for (const CapturedTime& captured : times)
        gifts.push_back({{captured.dorsal, trial_.cut(captured.time)}, 0});
    return gifts;
}

QString Timekeeper::giveTo(const std::vector<Starter*>& carriers, const Gift& gift, LastArrivals& last)
{
    const Starter& first = *carriers.front();
    const auto former = first.arrival(trial_.at());
    const racedata::Status status = first.retirat;
    for (Starter* starter : carriers)
        if (gift.isRead) {
            starter->chipReads[trial_.at()].times.push_back(gift.time);
            followChip(trial_, *starter, trial_.at());
        } else {
            takeKeyed(*starter, gift.time);
        }
    if (gift.isRead && first.arrival(trial_.at()) == former)
        return {};
    if (first.time(trial_.at()).has_value() && gift.dorsal != last.ultimArribat)
        last = {last.ultimArribat, gift.dorsal};
    return QString(remarkOn(trial_, former, first) + u' ' + remarkOnReturn(status, first)).trimmed();
}

void Timekeeper::takeKeyed(Starter& starter, RaceTime time) const
{
    const racedata::TimingPoint at = trial_.at();
    const auto reads = starter.chipReads.find(at);
    const bool hadWithdrawn = at.point == 0 && starter.retirat == racedata::Status::withdrawn;
    const FormerArrival former{
        starter.arrival(at), reads == starter.chipReads.end() ? 0 : reads->second.decided, hadWithdrawn};
    std::vector<FormerArrival>& remembered = starter.formerArrivals[at];
    const bool isFirst = remembered.empty() && former == FormerArrival() && listedWithout(time, starter) == former;
    if (former.arrival != time && !isFirst)
        remembered.push_back(former);
    racedata::desaTempsCorredor(starter, at, time, trial_.totalRule());
    // Who has arrived has not withdrawn, though his time waits for the right start.
    if (hadWithdrawn && starter.retirat == racedata::Status::withdrawn)
        starter.retirat = racedata::Status::notArrived;
}

Taken Timekeeper::giveReads(std::span<const CapturedTime> reads)
{
    std::vector<Gift> gifts;
    for (const CapturedTime& read : reads)
        gifts.push_back({read, 0, true});
    return giveToRiders(gifts);
}

Taken Timekeeper::giveToRiders(const std::vector<Gift>& gifts)
{
    const auto isStarting = [this](const Gift& gift) { return trial_.starting(gift.dorsal) != nullptr; };
    QStringList remarks, unknown;
    int dorsal = 0;
    if (std::ranges::any_of(gifts, [&](const Gift& gift) { return gift.formerDorsal > 0 || isStarting(gift); })) {
        LastArrivals last = last_;
        remarks.append(trial_.change([&](Starters& starters, platform::Transaction&) {
            const auto byDorsal = trial_.byDorsal(starters);
            for (const Gift& gift : gifts) {
                remarks.append(takeBack(starters, gift.formerDorsal, gift.time, last));
                if (const auto carriers = byDorsal.find(gift.dorsal); carriers != byDorsal.end()) {
                    remarks.append(giveTo(carriers->second, gift, last));
                    dorsal = gift.dorsal;
                }
            }
        }));
        last_ = last;
        if (!trial_.track())
            platform::attempted(remarks, [this] { last_.write(trial_); });
    }
    for (const Gift& gift : gifts)
        if (gift.dorsal > 0 && !isStarting(gift))
            unknown.append(QString::number(gift.dorsal));
    unknown.removeDuplicates();
    remarks.removeAll(QString());
    remarks.removeDuplicates();
    return {trial_.starting(dorsal), remarks.join(u' '), unknown};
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
            return {.remark = takeStart(line.dorsal(), trial_.cut(onRaceClock(*line.time()))), .isFinish = false};
        break;
    case AlgeLine::Impulse::cancelledFinish:
        if (namesStarter)
            return {.remark = cancelFinish(line.dorsal(), trial_.cut(onRaceClock(*line.time()))), .isFinish = false};
        break;
    case AlgeLine::Impulse::none:
        break;
    }
    return {.isFinish = false};
}

std::vector<Starter*> Timekeeper::leavingWith(Starters& starters, int dorsal) const
{
    std::vector<Starter*> leaving = trial_.carrying(starters, dorsal);
    const int serie = trial_.serieActual();
    const int group = serie == 0 ? trial_.groupSize() : 0;
    if (group == 0 || leaving.empty())
        return leaving;
    const auto list = racedata::startListOf(starters, serie);
    const int own = int(std::ranges::find(list, leaving.front()) - list.begin());
    for (int place = std::max(own - group + 1, 0); place <= own + group && place < int(list.size()); ++place)
        if (place != own && list[size_t(place)]->start(serie) == list[size_t(own)]->start(serie))
            leaving.push_back(list[size_t(place)]);
    return leaving;
}

QString Timekeeper::takeStart(int dorsal, RaceTime start)
{
    QStringList remarks;
    const int serie = trial_.serieActual();
    remarks.append(trial_.change([&](Starters& starters, platform::Transaction&) {
        std::vector<Starter*> started;
        for (Starter* starter : leavingWith(starters, dorsal)) {
            const auto arrival = starter->time({serie}) ? starter->arrival({serie}) : std::nullopt;
            const bool hadArrived = arrival && *arrival < start;
            if (hadArrived && starter->hasStarted(serie)) {
                remarks.append(text::startAfterArrival.with(starter->dorsal));
                continue;
            }
            if (hadArrived) // before anybody saw him leave: the arrival was somebody else's
                remarks.append(text::arrivalWasLost.with(starter->dorsal, trial_.shown(arrival)));
            starter->setStart(serie, start);
            starter->markStarted(serie);
            started.push_back(starter);
        }
        remarks.append(recalculaTemps(trial_, started));
    }));
    return remarks.join(u' ').trimmed();
}

QString Timekeeper::cancelFinish(int dorsal, RaceTime time)
{
    if (const auto* captured = capturedFor(dorsal, time, arrivals()))
        return giveDorsal(captured->numEntrada, 0).remark;
    const bool isKnown
        = std::ranges::count(arrivals(), time.textWithThousandths(), &RegistreArribada::tempsEntrada) > 0;
    QStringList remarks;
    remarks.append(trial_.change([&](Starters& starters, platform::Transaction&) {
        for (Starter* starter : trial_.carrying(starters, dorsal)) {
            const auto arrival = starter->arrival(trial_.at());
            if (isKnown && arrival != time)
                continue;
            if (arrival)
                remarks.append(text::timeWentFromBib.with(dorsal));
            racedata::desaTempsCorredor(*starter, trial_.at(), {}, trial_.totalRule());
        }
    }));
    remarks.removeDuplicates();
    return remarks.join(u' ').trimmed();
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
