#include "racedata/laps/group_starts.h"

#include "racedata/rider.h"

namespace racedata {

GroupStarts GroupStarts::of(const common::Race& race)
{
    GroupStarts starts;
    const auto setup = readLapSetup(ownLapSetup(race));
    if (setup && setup->start != StartType::individual)
        starts.groups_ = setup->groups;
    starts.areCategoriesRepeated_ = race.record().repeatsCategories();
    return starts;
}

std::optional<common::RaceTime> GroupStarts::offsetOf(const Rider& rider) const
{
    for (size_t i = 0; i < groups_.size(); ++i) {
        if (areCategoriesRepeated_ && rider.numCursa != int(i) + 1)
            continue;
        const auto category = std::ranges::find(groups_[i].categories, rider.categoria, &GroupCategory::code);
        if (category != groups_[i].categories.end())
            return category->offset();
    }
    return {};
}

}
