#include "racedata/ranking/distances.h"

#include "racedata/kind_rules.h"

#include <map>

namespace racedata {

using common::RaceTime;

RankedDistance rankedDistance(const common::RegistreCursa& record, common::RaceKind kind, int number, bool isTimed)
{
    const common::Grup& ridden = record.grupOfRace(number);
    // Children of each age ride another distance, whether anybody has typed it or not.
    const bool isDistanceKnown = ridden.km > 0 || ridden.voltes > 0 || !rules::racesHaveOwnTypes.holdsFor(kind);
    const bool isAgainstTheClock
        = isTimed && !rules::byPoints.holdsFor(kind) && !rules::heatsReplaceTimes.holdsFor(kind);
    return {ridden.km, int(ridden.voltes), isAgainstTheClock && isDistanceKnown ? 0 : -number};
}

Distances::Distances(const common::RegistreCursa& record, common::RaceKind kind)
    : byNumber_(record.repeatsCategories())
    , countsLaps_(record.passosIntermedis == 0)
    , stretchesTotals_(rules::lappedTimeIsNotStretched.holdsFor(kind))
{
    const int count = std::min(record.numGrups, int(record.grups.size()));
    laps_.resize(size_t(std::max(count, 1)));
    for (int number = 1; number <= int(laps_.size()); ++number) {
        laps_[size_t(number - 1)] = record.grup(number).voltes;
        if (count > 1)
            groups_.push_back(common::CategorySet::parse(record.grup(number).categories));
    }
}

int Distances::groupOf(const Rider& rider) const
{
    for (size_t group = 1; group <= groups_.size(); ++group)
        if (byNumber_ ? rider.numCursa == int(group) : groups_[group - 1].contains(rider.categoria))
            return int(group);
    return 1;
}

int Distances::lapsOf(int group) const
{
    const double own = laps_[size_t(group - 1)];
    return int(own > 0 ? own : laps_.front());
}

std::vector<RaceTime> Distances::overWholeDistance(const std::vector<RiddenTime>& ridden, Times kind) const
{
    const bool isStretched = kind == Times::totals && !stretchesTotals_;
    std::vector<RaceTime> times;
    std::map<int, RaceTime> slowest; // of each group
    std::map<std::pair<int, int>, std::vector<size_t>> lapped; // by group and laps lost
    for (const RiddenTime& one : ridden) {
        if (one.lapsLost > 0 && one.time != RaceTime())
            lapped[{one.group, one.lapsLost}].push_back(times.size());
        else
            slowest[one.group] = std::max(slowest[one.group], one.time);
        times.push_back(one.time);
    }
    if (!countsLaps_)
        return times;
    for (const auto& [groupAndLapsLost, riders] : lapped) {
        const auto [group, lapsLost] = groupAndLapsLost;
        const int laps = lapsOf(group);
        const RaceTime earliest = slowest[group] + RaceTime::ofSeconds(1);
        for (const size_t rider : riders) {
            const RaceTime time
                = isStretched || lapsLost >= laps ? times[rider] : times[rider].scaled(laps, laps - lapsLost);
            times[rider] = std::max(time, earliest);
            slowest[group] = std::max(slowest[group], times[rider]);
        }
    }
    return times;
}

}
