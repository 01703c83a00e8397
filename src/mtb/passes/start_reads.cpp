#include "mtb/passes/start_reads.h"

#include "capture/reads/stored_reads.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/pass_registration.h"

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
    const auto before = seen_.constFind(dorsal);
    return before == seen_.constEnd()
        ? isOnTime || othersStart(time)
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
    const bool isFirstRead = dorsal > 0 ? !readBefore_.contains(dorsal) : !xip.isEmpty() && !chipsBefore_.contains(xip);
    if (dorsal > 0)
        readBefore_.insert(dorsal);
    else
        chipsBefore_.insert(xip);
    if (isFirstRead && isStartingUnregistered(dorsal, xip, time))
        return true;
    const RaceTime start = startOf(dorsal);
    // Who falls at the start is read once more, and only children ride a lap within half a minute.
    const RaceTime shortestLap = std::max(race_.options().tempsMinimVolta,
        rules::withShortLaps.holdsFor(race_.race().kind()) ? RaceTime() : RaceTime::ofSeconds(30));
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
    return time - start < longestOnMat || riders.starters.isStarting(dorsal, time);
}

RaceTime StartReads::startOf(int dorsal) const
{
    const Rider* rider = race_.field().buscaCorredor(dorsal, 1);
    return rider ? RaceTime::storedOrZero(rider->difTemps) : RaceTime();
}

bool StartReads::isStartingUnregistered(int dorsal, const QString& xip, RaceTime time) const
{
    if (dorsal > 0 && race_.field().buscaCorredor(dorsal, 1))
        return false;
    const auto hasJustBegun
        = [time](RaceTime start) { return start > RaceTime() && start <= time && time - start < longestOnMat; };
    const auto startsNow = [&](int other) { return hasJustBegun(startOf(other)); };
    // Most reads come at other moments, and need no look at all those before them.
    if (std::ranges::none_of(race_.field().riders(),
            [&](const Rider& rider) { return hasJustBegun(RaceTime::storedOrZero(rider.difTemps)); }))
        return false;
    const QString table = capture::tableOfReads(capture::CourseLine::finish, race_.timed().number());
    const auto stored = capture::readsBetween(race_.race().database(), table, RaceTime(), time);
    const auto isOf = [&](const capture::StoredRead& read) {
        return read.dorsal == dorsal && (dorsal > 0 || read.xip.trimmed() == xip.trimmed());
    };
    const auto isOfStarter = [&](const capture::StoredRead& read) {
        const auto seen = read.time();
        return seen && *seen >= startOf(read.dorsal) && startsNow(read.dorsal);
    };
    return std::ranges::none_of(stored, isOf)
        && (std::ranges::any_of(stored, isOfStarter) || std::ranges::any_of(readBefore_, startsNow));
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
