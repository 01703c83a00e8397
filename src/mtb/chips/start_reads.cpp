#include "mtb/chips/start_reads.h"

#include "capture/reads/stored_reads.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/pass_times.h"

#include <algorithm>

namespace mtb {

using common::RaceTime;

StartReads::Starters::Starters(RaceTime start, RaceTime shortestLap)
    : start_(start)
    , shortestLap_(shortestLap)
    , allAreOff_(start + std::max(RaceTime::ofSeconds(30), RaceTime(shortestLap.thousandths() / 2)))
{
}

bool StartReads::Starters::othersStart(RaceTime time) const
{
    return last_ && time - *last_ < RaceTime::ofSeconds(10);
}

bool StartReads::Starters::isStarting(int dorsal, RaceTime time) const
{
    if (riding_.contains(dorsal))
        return false;
    const bool isOnTime = time < allAreOff_;
    const bool setsOffAlone = dorsal > 0 && last_ && riding_.isEmpty() && time - start_ < shortestLap_;
    const auto before = seen_.constFind(dorsal);
    return before == seen_.constEnd()
        ? isOnTime || othersStart(time) || setsOffAlone
        : time - *before < longestOnMat || (isOnTime && (othersStart(time) || time - *before < shortestLap_));
}

void StartReads::Starters::add(const Read& read)
{
    const auto& [time, dorsal] = read;
    if (!isStarting(dorsal, time))
        riding_.insert(dorsal);
    else if (!seen_.contains(dorsal) && (othersStart(time) || time - start_ < longestOnMat))
        last_ = time;
    seen_[dorsal] = time;
}

bool StartReads::take(int dorsal, const QString& xip, RaceTime time)
{
    const QString who = dorsal > 0 ? QString::number(dorsal) : xip;
    const auto first = firstReads_.constFind(who);
    const RaceTime firstTime = first == firstReads_.constEnd() ? time : *first;
    firstReads_.insert(who, firstTime);
    if (!who.isEmpty() && isStartingUnregistered(dorsal, xip, firstTime, time))
        return true;
    isMatAtStart_ = isMatAtStart_ || isSettingOff(dorsal, time);
    const RaceTime start = startOf(dorsal);
    // Who falls at the start is read once more, and only children ride a lap within half a minute.
    const RaceTime shortestLap = std::max(race_.options().tempsMinimVolta,
        rules::withLapsOfAMinute.holdsFor(race_.race().kind()) ? RaceTime() : RaceTime::ofSeconds(30));
    const RaceTime longestStart = std::max(RaceTime::ofSeconds(180), shortestLap);
    if (time < start || time - start >= longestStart)
        return time < start;

    auto found = byStart_.find(start);
    if (found == byStart_.end())
        found = byStart_.emplace(start, Start{Starters(start, shortestLap), stored(start, start + longestStart)}).first;
    Start& riders = found->second;
    if (time < riders.until) {
        riders.starters = Starters(start, shortestLap);
        riders.told = 0;
    }
    for (; riders.told < riders.reads.size() && riders.reads[riders.told].time < time; ++riders.told)
        riders.starters.add(riders.reads[riders.told]);
    riders.until = time;
    if (dorsal > 0)
        riders.reads.insert(std::ranges::upper_bound(riders.reads, time, {}, &Read::time), {time, dorsal});
    // Children are out of the water within a minute.
    const bool hasSwum = rules::startsInWater.holdsFor(race_.race().kind()) && !riders.starters.isMatAtStart();
    return time - start < longestOnMat || (!hasSwum && riders.starters.isStarting(dorsal, time));
}

RaceTime StartReads::startOf(int dorsal) const
{
    const Rider* rider = race_.field().buscaCorredor(dorsal, 1);
    return rider ? offsetOf(*rider) : RaceTime();
}

bool StartReads::isSettingOff(int dorsal, RaceTime time) const
{
    const RaceTime start = startOf(dorsal);
    return race_.field().buscaCorredor(dorsal, 1) && start <= time && time - start < longestOnMat;
}

bool StartReads::isStartingUnregistered(int dorsal, const QString& xip, RaceTime first, RaceTime time) const
{
    if (race_.field().buscaCorredor(dorsal, 1))
        return false;
    // Most reads come at other moments, and need no look at all those before them.
    std::optional<RaceTime> start;
    for (const Rider& rider : race_.field().riders())
        if (const RaceTime own = offsetOf(rider); own > RaceTime() && own <= time && time - own < longestOnMat)
            start = std::max(start.value_or(own), own);
    if (!start || first < *start)
        return false;
    const QString table = capture::tableOfReads(capture::CourseLine::finish, race_.timed().number());
    const auto stored = capture::readsBetween(race_.race().database(), table, RaceTime(), time);
    const auto wasOutBefore = [&](const capture::StoredRead& read) {
        return read.dorsal == dorsal && (dorsal > 0 || read.xip.trimmed() == xip.trimmed()) && read.time() < start;
    };
    const auto setOffThere = [&](const capture::StoredRead& read) {
        const auto seen = read.time();
        return seen && isSettingOff(read.dorsal, *seen);
    };
    return std::ranges::none_of(stored, wasOutBefore) && (isMatAtStart_ || std::ranges::any_of(stored, setOffThere));
}

std::vector<StartReads::Read> StartReads::stored(RaceTime start, RaceTime until) const
{
    std::vector<Read> reads;
    const QString table = capture::tableOfReads(capture::CourseLine::finish, race_.timed().number());
    for (const capture::StoredRead& read : capture::readsBetween(race_.race().database(), table, start, until))
        if (const auto time = read.time(); time && read.dorsal > 0 && startOf(read.dorsal) == start)
            reads.push_back({*time, read.dorsal});
    std::ranges::stable_sort(reads, {}, &Read::time);
    return reads;
}

}
