#include "mtb/race/shortest_lap.h"

#include "mtb/kind_rules.h"
#include "mtb/passes/pass_registration.h"

namespace mtb {

using common::RaceTime;

ShortestLap::ShortestLap(
    const std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
    : riders_(riders)
    , book_(book)
    , timed_(timed)
    , options_(options)
{
}

ShortestLap::LastLeg ShortestLap::readLastLeg() const
{
    LastLeg leg;
    for (const Rider& rider : riders_)
        leg.starts[rider.dorsal] = offsetOf(rider);
    QHash<int, int> passes;
    for (int lap = 1; lap <= book_.voltaActual(); ++lap)
        for (const DadesPas& pass : book_.lap(lap)) {
            const auto seen = seenAt(pass);
            if (!seen || !pass.counts())
                continue;
            // Whoever starts later finds the lists of later legs open.
            const RaceTime start = leg.starts.value(pass.Dorsal);
            const int ended = std::max(++passes[pass.Dorsal], start > RaceTime() ? 0 : lap);
            if (ended >= timed_.laps - 1)
                leg.begin = std::min(leg.begin, *seen - start);
        }
    return leg;
}

RaceTime ShortestLap::from(RaceTime begin, int dorsal) const
{
    const RaceTime set = options_.tempsMinimVolta;
    if (set != LapOptions().tempsMinimVolta || !rules::lapsAreLegs.holdsFor(timed_.kind) || timed_.laps < 2)
        return set;
    if (!lastLeg_)
        lastLeg_ = readLastLeg();
    const RaceTime soFar = begin - lastLeg_->starts.value(dorsal);
    // The quickest may have been missed at the last change.
    if (4 * soFar.thousandths() < 3 * lastLeg_->begin.thousandths())
        return set;
    // Nobody runs it in a tenth of his time so far. Of two legs neither is so short, and the mat may read who leaves
    // the transition area between them.
    const int share = timed_.laps == 2 ? 2 : 10;
    return std::clamp(RaceTime(soFar.thousandths() / share), longestOnMat, set);
}

bool ShortestLap::isLapBetween(RaceTime begin, RaceTime end, int dorsal) const
{
    const RaceTime taken = end - begin;
    return taken >= options_.tempsMinimVolta || taken >= from(begin, dorsal);
}

}
