#include "mtb/screens/waiting_races.h"

#include "common/race/race_clock.h"
#include "racedata/laps/lap_files.h"

#include <algorithm>

namespace mtb {

WaitingRaces::WaitingRaces(const QString& folder, const racedata::LapSetup& setup, bool repeatsCategories)
    : repeatsCategories_(repeatsCategories)
{
    std::vector<int> races;
    bool isTimed = false;
    for (int race = 1; race <= setup.races; ++race) {
        const racedata::LapFiles files(folder, setup.races, race);
        const bool hasPasses = files.lapInWork() > 1 || !files.read(1).empty();
        isTimed = isTimed || hasPasses || common::ClockStart::read(files.clock());
        if (!hasPasses)
            races.push_back(race);
    }
    if (!isTimed)
        return;
    isWholeEvent_ = int(races.size()) == setup.races;
    for (int number = 1; number <= int(setup.groups.size()); ++number)
        if (const auto& group = setup.group(number); std::ranges::count(races, group.race) > 0)
            groups_.push_back({number, group.categorySet()});
}

bool WaitingRaces::have(const Rider& rider) const
{
    return isWholeEvent_ || std::ranges::any_of(groups_, [&](const Group& group) {
        return group.categories.contains(rider.categoria) && (!repeatsCategories_ || rider.numCursa == group.number);
    });
}

}
