#include "mtb/classification/lap_pace.h"

#include "mtb/passes/naming.h"
#include "mtb/passes/pass_times.h"
#include "mtb/race/lap_shares.h"

#include <ranges>

namespace mtb {

using common::RaceTime;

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

}
