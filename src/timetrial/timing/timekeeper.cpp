#include "timetrial/timing/timekeeper.h"

#include "platform/attempted.h"
#include "racedata/rider.h"
#include "timetrial/start/start_data.h"
#include "timetrial/start/starts_by_clock.h"
#include "timetrial/texts.h"
#include "timetrial/under_way.h"

#include <algorithm>
#include <ranges>

namespace timetrial {

using platform::Failure;

Timekeeper::Timekeeper(Trial& trial)
    : trial_(trial)
    , serieOfClock_(trial.serieActual())
    , clock_(trial.clockFile(), trial.computerClock())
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
    return beginsAtZero ? stoppedUnderWay(trial_) : std::nullopt;
}

void Timekeeper::goOnBy(const common::ClockStart& stopped)
{
    clock_.startFrom(stopped.readingAt(clock_.timeOfDay()));
}

void Timekeeper::stopClock()
{
    const auto reading = clock_.reading();
    if (reading && isUnderWayAt(*reading))
        noteStopped(trial_, *clock_.started());
    else if (reading && ridersLeaveByHour(trial_)) // else an earlier one may still be that of the race
        forgetStopped(trial_);
    clock_.stop();
    stoppedAt_ = reading;
}

bool Timekeeper::isUnderWayAt(RaceTime reading) const
{
    const RaceTime first = earliestStart(trial_);
    if (trial_.track())
        return false;
    if (ridersLeaveByHour(trial_))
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
        clock_ = TrialClock(trial_.clockFile(), trial_.computerClock());
    list_.emplace(arrivalFile(trial_.race(), trial_.at()));
    // All events of the track share one list, so nobody can tell whose rider was to get it.
    if (trial_.track())
        list_->forgetDue([](const CapturedList::Due&) { return true; });
    impulse_ = 0;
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
    const int dorsal = dorsal_;
    Taken taken = takeForAwaited(reading);
    if (taken.starter && hasNamelessImpulse())
        taken.remark = oneRemark({taken.remark, text::chronometerMayHaveHim.with(dorsal)});
    return taken;
}

Taken Timekeeper::takeImpulse(RaceTime time)
{
    Taken taken = takeForAwaited(time);
    impulse_ = arrivals().size();
    return taken;
}

bool Timekeeper::hasNamelessImpulse() const
{
    return !trial_.track() && impulse_ > 0 && arrivals()[impulse_ - 1].dorsalEntrada == 0;
}

Taken Timekeeper::takeForAwaited(RaceTime time)
{
    const CapturedTime captured{dorsal_, time};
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
    Taken taken = give({&typed, 1});
    // A second computer may have renumbered him just now.
    if (taken.unknown.contains(QString::number(dorsal_)))
        throw Failure(text::bibNotInStartOrder.with(dorsal_));
    // On the track the next ride may have begun.
    if (!trial_.track() && clock_.reading().value_or(time) < time)
        taken.remark = oneRemark({taken.remark, text::timeAheadOfClock.with(dorsal_, trial_.shown(time))});
    dorsal_ = 0;
    return taken;
}

Taken Timekeeper::registraTemps(std::span<const CapturedTime> times)
{
    listTimes(times, CapturedList::For::riders);
    // From here on the list has them with their bibs, and the next time is somebody else's.
    dorsal_ = 0;
    return give();
}

void Timekeeper::listTimes(std::span<const CapturedTime> times, CapturedList::For whom)
{
    std::vector<CapturedTime> cut(times.begin(), times.end());
    for (CapturedTime& captured : cut)
        captured.time = trial_.cut(captured.time);
    list_->add(cut, whom);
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

std::vector<Gift> Timekeeper::giftsOf(std::span<const CapturedTime> times) const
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

Taken Timekeeper::giveReads(std::span<const CapturedTime> reads)
{
    std::vector<Gift> gifts;
    for (const CapturedTime& read : reads)
        gifts.push_back({read, 0, true});
    return giveToRiders(gifts);
}

QString Timekeeper::giveToOthers(std::span<const ReadOfAnother> reads)
{
    for (const auto& [before, now] : reads)
        list_->rename(before, now);
    return timetrial::giveToOthers(trial_, reads);
}

Taken Timekeeper::giveToRiders(const std::vector<Gift>& gifts)
{
    const auto isStarting = [this](const Gift& gift) { return trial_.starting(gift.dorsal) != nullptr; };
    QStringList remarks, unknown;
    int dorsal = 0;
    if (std::ranges::any_of(gifts, [&](const Gift& gift) { return gift.formerDorsal > 0 || isStarting(gift); })) {
        GivenTimes given(trial_, *list_, last_);
        remarks.append(trial_.change([&](Starters& starters, platform::Transaction&) {
            const auto byDorsal = trial_.byDorsal(starters);
            for (const Gift& gift : gifts) {
                remarks.append(given.takeBack(starters, gift));
                if (const auto carriers = byDorsal.find(gift.dorsal); carriers != byDorsal.end()) {
                    remarks.append(given.give(carriers->second, gift));
                    dorsal = gift.dorsal;
                }
            }
        }));
        last_ = given.last();
        if (!trial_.track())
            platform::attempted(remarks, [this] { last_.write(trial_); });
    }
    for (const Gift& gift : gifts)
        if (gift.dorsal > 0 && !isStarting(gift))
            unknown.append(QString::number(gift.dorsal));
    unknown.removeDuplicates();
    remarks.removeDuplicates();
    return {trial_.starting(dorsal), oneRemark(remarks), unknown};
}

}
