#include "mtb/classification/repeated_reads.h"

#include "mtb/passes/naming.h"
#include "mtb/passes/pass_times.h"
#include "mtb/race/lap_shares.h"

#include <ranges>

namespace mtb {

using common::RaceTime;

namespace {

/// When the rider set off on the last of these laps.
std::optional<RaceTime> beginOfLast(const RiddenLaps& ridden, RaceTime start)
{
    return ridden.size() > 1 ? ridden[ridden.size() - 2].seen : std::optional(start);
}

}

RaceTime fastOf(std::vector<RaceTime> laps)
{
    const auto fast = laps.begin() + std::ssize(laps) / 4;
    std::ranges::nth_element(laps, fast);
    return *fast;
}

LapPace::LapPace(const RaceSoFar& race)
    : race_(race)
{
    const auto& [riders, book, timed, options] = race;
    // By bib, at first the start; then passes, whether they count or not. Riders who pass before their next list is
    // opened stand in the former one once more, marked as repeated, and ride a single lap to the list that is opened at
    // last.
    QHash<int, RaceTime> last;
    for (const Rider& rider : riders)
        last[rider.dorsal] = offsetOf(rider);
    std::vector<RaceTime> firstLaps, laps, again;
    int empty = 0;
    for (int list = 1; list <= book.voltaActual(); ++list) {
        const LapPasses& passes = book.lap(list);
        const bool isEmpty = std::ranges::none_of(
            passes, [&](const DadesPas& pass) { return pass.counts() && last.contains(pass.Dorsal); });
        std::vector<RaceTime> taken;
        for (const DadesPas& pass : passes) {
            const auto time = seenAt(pass);
            ridden_[pass.Dorsal].add(pass, time);
            const auto rider = last.find(pass.Dorsal);
            if (isEmpty || !time || rider == last.end())
                continue;
            if (pass.counts())
                taken.push_back(*time - *rider);
            else if (*time - *rider >= std::max(options.tempsMinimVolta, longestOnMat))
                again.push_back(*time - *rider);
            *rider = *time;
        }
        if (isEmpty) {
            ++empty;
        } else if (empty == 0) {
            std::ranges::copy(taken, std::back_inserter(firstLaps.empty() ? firstLaps : laps));
        } else {
            const RaceTime fastest = taken.empty() ? common::wholeDay : std::ranges::min(taken);
            behindEmptyLists_[list] = {empty, RaceTime(fastest.thousandths() / (empty + 1))};
            empty = 0;
        }
    }
    if (!firstLaps.empty())
        fastFirstLap_ = fastOf(firstLaps);
    // Where most riders pass again in one list, the next one was not opened, and these are laps too. Much shorter ones
    // were typed twice, or for others.
    if (2 * laps.size() < firstLaps.size()) {
        std::erase_if(again, [this](RaceTime taken) { return shares::lapOfFast.isMissed(taken, fastFirstLap_); });
        if (2 * again.size() > firstLaps.size())
            std::ranges::copy(again, std::back_inserter(laps));
    }
    // The first lap may be a short one, from the start to the line.
    if (2 * laps.size() < firstLaps.size())
        std::ranges::copy(firstLaps, std::back_inserter(laps));
    if (laps.empty())
        for (const auto& [next, gap] : behindEmptyLists_)
            laps.push_back(gap.lap);
    if (!laps.empty())
        fastLap_ = fastOf(std::move(laps));
}

bool LapPace::isFurtherLap(const DadesPas& read, int list, const RiddenLaps& ridden, const ShortestLap& shortest) const
{
    DadesPas last = *ridden.back().pass;
    if (last.time() && !race_.options.packs)
        last.Reserva.clear(); // typed later than he came, perhaps, and his time was put right
    if (isTooSoon(shortest, seenAt(read), last) || !isLapBetween(last, read)
        || (ridden.size() > 1 && shares::lapOfOwn.isMissed(*seenAt(read) - *seenAt(last), fastLapOf(ridden))))
        return false;
    const auto next = nextSeen(list, read);
    const auto wasToldLate = [&](const RiddenLap& lap) { return lap.list > list && lap.seen == next; };
    return !next || std::ranges::any_of(ridden, wasToldLate) || isLap(*next - *seenAt(read));
}

int LapPace::lapsUnrecordedUntil(int list) const
{
    int laps = 0;
    for (const auto& [next, gap] : behindEmptyLists_)
        if (next <= list && isLap(gap.lap))
            laps += gap.emptyLists;
    return laps;
}

bool LapPace::isLapBetween(const DadesPas& earlier, const DadesPas& later) const
{
    const auto before = seenAt(earlier);
    const auto time = seenAt(later);
    return before && time && isLap(*time - *before);
}

bool LapPace::isLessThanLapBetween(const DadesPas& earlier, const DadesPas& later) const
{
    return seenAt(earlier) && seenAt(later) && !isLapBetween(earlier, later);
}

void LapPace::Ridden::add(const DadesPas& pass, std::optional<RaceTime> time)
{
    lastRead = &pass;
    if (!pass.counts())
        return;
    if (seen && time)
        shortest = std::min(shortest, *time - *seen);
    seen = time;
    ++laps;
}

bool LapPace::hasRiddenAll(int dorsal, int due) const
{
    const Ridden ridden = ridden_.value(dorsal);
    return ridden.laps == due && isLap(ridden.shortest);
}

bool LapPace::hasSurelyFinished(const DadesPas& pass, int due) const
{
    return ridden_.value(pass.Dorsal).lastRead == &pass && hasRiddenAll(pass.Dorsal, due);
}

bool LapPace::isLap(RaceTime taken) const
{
    return !shares::lapOfFast.isMissed(taken, fastLap_);
}

RaceTime LapPace::fastLapOf(const RiddenLaps& ridden) const
{
    RaceTime fastest = fastLap_;
    std::optional<RaceTime> begin;
    for (const RiddenLap& lap : ridden) {
        if (begin && lap.seen)
            fastest = std::min(fastest, *lap.seen - *begin);
        begin = lap.seen;
    }
    return fastest;
}

std::optional<RaceTime> LapPace::nextSeen(int list, const DadesPas& read) const
{
    for (int lap = list + 1; lap <= race_.book.voltaActual(); ++lap)
        if (const int place = placeOfBib(race_.book.lap(lap), read.Dorsal))
            if (const DadesPas* next = race_.book.at({lap, place});
                next != &read) // it may stand in a later list itself
                return seenAt(*next);
    return {};
}

TypedAgain::TypedAgain(const RaceSoFar& race, const ShortestLap& shortest)
{
    const auto& [riders, book, timed, options] = race;
    // Points divide a course as they like: from the last one it may be a short way home.
    if (options.singleEntry || options.withoutTimes || timed.hasPoints)
        return;
    struct Laps {
        std::vector<RaceTime> first; ///< one of each rider
        std::vector<RaceTime> further;
    };
    std::map<int, Laps> ofGroup;
    struct Seen {
        Laps* laps; ///< of his group
        RaceTime time; ///< his start, then his last pass
        const DadesPas* pass = nullptr;
    };
    QHash<int, Seen> last;
    for (const Rider& rider : riders) {
        const int group = timed.groupOf(rider);
        starters_[rider.dorsal] = {group, offsetOf(rider)};
        last[rider.dorsal] = {&ofGroup[group], offsetOf(rider)};
    }
    // A lap may also end in a pass that does not count, as nobody had opened its list.
    for (int list = 1; list <= book.voltaActual(); ++list)
        for (const DadesPas& pass : book.lap(list)) {
            const auto rider = last.find(pass.Dorsal);
            const auto time = seenAt(pass);
            if (!time || rider == last.end()
                || (!pass.counts() && (!rider->pass || isTooSoon(shortest, time, *rider->pass))))
                continue;
            (rider->pass ? rider->laps->further : rider->laps->first).push_back(*time - rider->time);
            rider->time = *time;
            rider->pass = &pass;
        }
    for (const auto& [group, ridden] : ofGroup) {
        const auto& [first, further] = ridden;
        if (further.empty())
            continue;
        // As long as hardly anybody has ridden on, a bib that was typed twice does not tell how long a lap takes.
        std::vector<RaceTime> laps = further;
        if (2 * laps.size() < first.size() && shares::slips.isMissed(fastOf(further), fastOf(first)))
            std::ranges::copy(first, std::back_inserter(laps));
        const RaceTime fast = fastOf(laps);
        // Where most riders have such a short one, it is the course that has it.
        if (2 * std::ranges::count_if(laps, [&](RaceTime lap) { return shares::typedAgain.isMissed(lap, fast); })
            <= std::ssize(first))
            fastLaps_[group] = fast;
    }
}

bool TypedAgain::has(int dorsal, std::optional<RaceTime> seen, const RiddenLaps& ridden) const
{
    if (fastLaps_.isEmpty() || ridden.empty())
        return false;
    const Starter rider = starters_.value(dorsal);
    const RaceTime fast = fastLaps_.value(rider.group);
    const auto last = ridden.back().seen;
    if (!last || !seen || *seen < *last || !shares::typedAgain.isMissed(*seen - *last, fast))
        return false;
    const auto before = beginOfLast(ridden, rider.start);
    return before && shares::twoLaps.isMissed(*seen - *before, fast);
}

}
