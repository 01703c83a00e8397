#include "mtb/timekeepers/missed_laps.h"

#include "mtb/passes/lap_lists.h"
#include "mtb/race/lap_shares.h"

namespace mtb {

using common::RaceTime;

MissedLaps::MissedLaps(const LapRace& race)
    : race_(race)
    , pace_(race.soFar())
    , fastLap_(pace_.fastLap())
{
    const LapsByBib ridden = riddenLaps(race);
    for (int list = 1; list <= race.voltaActual(); ++list)
        for (const DadesPas& pass : race.book().lap(list))
            if (const auto seen = seenAt(pass); seen && (pass.counts() || lapEndedWith(pass, ridden) > 0)) {
                ridden_.push_back(pass);
                laps_[pass.Dorsal].push_back({*seen, list});
            }
}

void MissedLaps::learnPaceFrom(const std::vector<Sighting>& theirs)
{
    QHash<int, std::vector<RaceTime>> times; // by bib
    for (const DadesPas& pass : ridden_)
        times[pass.Dorsal].push_back(*seenAt(pass));
    for (const Sighting& their : theirs)
        if (their.given)
            times[their.dorsal].push_back(*their.given);
    times.remove(0); // each is another rider
    const RaceTime shortest = std::max(race_.options().tempsMinimVolta, longestOnMat); // both have seen some laps
    std::vector<RaceTime> firstLaps, laps;
    for (auto rider = times.begin(); rider != times.end(); ++rider) {
        std::vector<RaceTime>& seen = *rider;
        std::ranges::sort(seen);
        firstLaps.push_back(sinceStart(rider.key(), seen.front()));
        for (size_t next = 1; next < seen.size(); ++next)
            if (const RaceTime taken = seen[next] - seen[next - 1]; taken >= shortest)
                laps.push_back(taken);
    }
    if (2 * laps.size() < firstLaps.size()) // which may be short ones, from the start to the line
        std::ranges::copy(firstLaps, std::back_inserter(laps));
    if (!laps.empty())
        fastLap_ = std::min(fastLap_, fastOf(std::move(laps)));
}

RaceTime MissedLaps::sinceStart(int dorsal, RaceTime seen) const
{
    const Rider* rider = race_.field().buscaCorredor(dorsal, race_.voltaActual());
    return seen - (rider ? offsetOf(*rider) : RaceTime());
}

bool MissedLaps::has(const Sighting& seen) const
{
    const std::vector<Lap> laps = laps_.value(seen.dorsal);
    if (laps.empty())
        return true;
    const Rider* rider = race_.field().buscaCorredor(seen.dorsal, race_.voltaActual());
    const int due = rider ? race_.timed().lapsDue(*rider) : 0;
    return (due == 0 || int(laps.size()) < due)
        && !shares::firstLap.isMissed(sinceStart(seen.dorsal, *seen.given), std::min(pace_.fastFirstLap(), fastLap_))
        && std::ranges::all_of(laps, [&](const Lap& lap) { return isLap((lap.seen - *seen.given).magnitude()); });
}

bool MissedLaps::mayBeLap(RaceTime gap, const std::vector<Sighting>& theirs) const
{
    RaceTime lap = fastLap_;
    for (const Sighting& their : theirs)
        lap = std::min(lap, their.given.value_or(lap)); // the race may have missed the first one
    return gap != RaceTime() && !shares::lapOfFast.isMissed(gap.magnitude(), lap);
}

bool MissedLaps::isLap(RaceTime taken) const
{
    return !shares::lapOfFast.isMissed(taken, fastLap_);
}

int MissedLaps::listOf(const Sighting& seen) const
{
    int first = 1;
    std::optional<int> next;
    for (const Lap& lap : laps_.value(seen.dorsal))
        if (lap.seen < *seen.given)
            first = std::max(first, lap.list + 1);
        else
            next = std::min(next.value_or(lap.list), lap.list);
    // Whoever was missed before may stand a list too early with his next lap: they share it.
    const int last = next.value_or(race_.voltaActual());
    return std::min(std::max(first, listInWorkAt(*seen.given)), last);
}

void MissedLaps::fill(const Sighting& seen, int list)
{
    if (seen.dorsal > 0) // else each is another rider
        laps_[seen.dorsal].push_back({*seen.given, list});
}

bool MissedLaps::knows(const DadesPas& pass) const
{
    const auto seen = seenAt(pass);
    return seen && pass.Dorsal > 0 && std::ranges::any_of(laps_.value(pass.Dorsal), [&](const Lap& lap) {
        return lap.seen.cutTo(1000) == seen->cutTo(1000);
    });
}

/// The one that is viewed may be empty still, as nobody was recorded: then whoever came a lap later belongs there.
int MissedLaps::listInWorkAt(RaceTime time) const
{
    const int list = lapAt(race_.book(), time);
    const int viewed = race_.voltaVista();
    if (viewed <= list || !race_.book().lap(viewed).empty())
        return list;
    const LapPasses& passes = race_.book().lap(list);
    const auto begun = passes.empty() ? std::nullopt : seenAt(passes.front());
    return !begun || isLap(time - *begun) ? viewed : list;
}

}
