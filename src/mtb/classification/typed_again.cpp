#include "mtb/classification/typed_again.h"

#include "mtb/classification/lap_pace.h"
#include "mtb/passes/pass_times.h"
#include "mtb/race/lap_shares.h"

#include <map>

namespace mtb {

using common::RaceTime;

namespace {

/// When the rider set off on the last of these laps.
std::optional<RaceTime> beginOfLast(const RiddenLaps& ridden, RaceTime start)
{
    return ridden.size() > 1 ? ridden[ridden.size() - 2].seen : std::optional(start);
}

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
