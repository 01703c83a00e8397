#include "racedata/ranking/distances.h"

#include "racedata/kind_rules.h"

#include <map>

namespace racedata {

using common::RaceTime;

Distances::Distances(const common::RegistreCursa& record, common::RaceKind kind)
    : byNumber_(record.categoriesRepetides == u"S")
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

void Distances::timeWholeDistance(const std::vector<RiddenTime*>& times) const
{
    if (!keepLastPass_)
        return;
    std::map<int, RaceTime> slowest;
    for (const RiddenTime* ridden : times)
        if (ridden->lapsLost <= 0)
            slowest[ridden->group] = std::max(slowest[ridden->group], ridden->time);
    for (RiddenTime* ridden : times) {
        const int laps = lapsOf(ridden->group);
        if (ridden->lapsLost <= 0 || ridden->lapsLost >= laps)
            continue;
        const RaceTime whole = ridden->time.scaled(laps, laps - ridden->lapsLost).cutTo(1000);
        ridden->time = std::max(whole, slowest[ridden->group] + RaceTime::ofSeconds(1));
    }
}

}
