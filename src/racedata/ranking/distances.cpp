#include "racedata/ranking/distances.h"

#include "racedata/kind_rules.h"

#include <map>

namespace racedata {

using common::RaceTime;

Distances::Distances(const common::RegistreCursa& record, common::RaceKind kind)
    : byNumber_(record.repeatsCategories())
    , keepLastPass_(rules::lappedTimeIsNotStretched.holdsFor(kind) && record.passosIntermedis == 0)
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

std::vector<RaceTime> Distances::overWholeDistance(const std::vector<RiddenTime>& ridden) const
{
    std::map<int, RaceTime> slowest;
    for (const RiddenTime& one : ridden)
        if (one.lapsLost <= 0)
            slowest[one.group] = std::max(slowest[one.group], one.time);
    std::vector<RaceTime> times;
    for (const RiddenTime& one : ridden) {
        const int laps = lapsOf(one.group);
        const bool isLapped = keepLastPass_ && one.lapsLost > 0 && one.lapsLost < laps;
        times.push_back(!isLapped ? one.time
                                  : std::max(one.time.scaled(laps, laps - one.lapsLost).cutTo(1000),
                                      slowest[one.group] + RaceTime::ofSeconds(1)));
    }
    return times;
}

}
