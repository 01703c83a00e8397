#include "mtb/race/shortest_lap.h"

#include "mtb/kind_rules.h"
#include "mtb/passes/pass_times.h"
#include "mtb/race/lap_shares.h"

namespace mtb {

using common::RaceTime;

ShortestLap::ShortestLap(const RaceSoFar& race)
    : race_(race)
{
}

ShortestLap::LastLeg ShortestLap::readLastLeg() const
{
    LastLeg leg;
    for (const Rider& rider : race_.riders)
        leg.starts[rider.dorsal] = offsetOf(rider);
    QHash<int, int> passes;
    std::vector<RaceTime> begins;
    for (int lap = 1; lap <= race_.book.voltaActual(); ++lap)
        for (const DadesPas& pass : race_.book.lap(lap))
            if (const auto seen = seenAt(pass);
                seen && pass.counts() && ++passes[pass.Dorsal] == race_.timed.laps - 1) {
                begins.push_back(*seen - leg.starts.value(pass.Dorsal));
                leg.begins[pass.Dorsal] = begins.back();
            }
    const size_t third = size_t(passes.size()) / 3;
    if (third < begins.size()) {
        std::ranges::nth_element(begins, begins.begin() + std::ptrdiff_t(third));
        leg.usualBegin = shares::lastLegBegins * begins[third];
    }
    return leg;
}

RaceTime ShortestLap::from(RaceTime begin, int dorsal) const
{
    const RaceTime set = race_.options.tempsMinimVolta;
    if (set != LapOptions().tempsMinimVolta || !rules::lapsAreLegs.holdsFor(race_.timed.kind) || race_.timed.laps < 2)
        return set;
    if (!lastLeg_)
        lastLeg_ = readLastLeg();
    const RaceTime soFar = begin - lastLeg_->starts.value(dorsal);
    if (soFar < lastLeg_->begins.value(dorsal, lastLeg_->usualBegin))
        return set;
    // Of two legs neither is so short, and the mat may read who leaves the transition area between them.
    const Share share = race_.timed.laps == 2 ? shares::lastLegOfTwo : shares::lastLeg;
    return std::clamp(share * soFar, longestOnMat, set);
}

bool ShortestLap::isLapBetween(RaceTime begin, RaceTime end, int dorsal) const
{
    const RaceTime taken = end - begin;
    return taken >= race_.options.tempsMinimVolta || taken >= from(begin, dorsal);
}

}
