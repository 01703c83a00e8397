#include "mtb/passes/missed_laps.h"

#include "mtb/passes/lap_lists.h"
#include "mtb/race/lap_shares.h"

namespace mtb {

using common::RaceTime;

MissedLaps::MissedLaps(const LapRace& race)
    : race_(race)
    , pace_(race.soFar())
{
    const LapsByBib ridden = riddenLaps(race);
    for (int list = 1; list <= race.voltaActual(); ++list)
        for (const DadesPas& pass : race.book().lap(list))
            if (const auto seen = seenAt(pass); seen && (pass.counts() || lapEndedWith(pass, ridden) > 0)) {
                ridden_.push_back(pass);
                laps_[pass.Dorsal].push_back({*seen, list});
            }
}

bool MissedLaps::has(const Sighting& seen) const
{
    const std::vector<Lap> laps = laps_.value(seen.dorsal);
    if (laps.empty())
        return true;
    const Rider* rider = race_.field().buscaCorredor(seen.dorsal, race_.voltaActual());
    const int due = rider ? race_.timed().lapsDue(*rider) : 0;
    const RaceTime sinceStart = *seen.given - (rider ? offsetOf(*rider) : RaceTime());
    return (due == 0 || int(laps.size()) < due) && !shares::firstLap.isMissed(sinceStart, pace_.fastFirstLap())
        && std::ranges::all_of(laps, [&](const Lap& lap) { return pace_.isLap((lap.seen - *seen.given).magnitude()); });
}

bool MissedLaps::areTooLate(const std::vector<Sighting>& theirs) const
{
    constexpr int asLong = 3; // as a fast lap: the first one may have been half as long as the others
    std::map<int, bool> riders; // by bib, whether all of their times are too late
    for (const Sighting& their : theirs)
        if (const auto laps = laps_.find(their.dorsal); their.given && laps != laps_.end()) {
            const Lap& last = std::ranges::max(*laps, {}, &Lap::seen);
            const int lists = std::max(race_.voltaActual() - last.list, 1); // that nobody may have recorded
            const bool isLate = *their.given - last.seen > RaceTime(asLong * lists * pace_.fastLap().thousandths());
            const auto rider = riders.emplace(their.dorsal, isLate).first;
            rider->second = rider->second && isLate;
        }
    const auto late = std::ranges::count_if(riders, [](const auto& rider) { return rider.second; });
    return 2 * late > std::ssize(riders);
}

MissedLaps::List MissedLaps::listOf(const Sighting& seen) const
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
    return {std::min(std::max(first, listInWorkAt(*seen.given)), last), next.has_value()};
}

void MissedLaps::fill(const Sighting& seen, int list)
{
    if (seen.dorsal > 0) // else each is another rider
        laps_[seen.dorsal].push_back({*seen.given, list});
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
    return !begun || pace_.isLap(time - *begun) ? viewed : list;
}

}
