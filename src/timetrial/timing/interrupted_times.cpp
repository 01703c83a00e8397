#include "timetrial/timing/interrupted_times.h"

#include "timetrial/timing/timekeeper.h"

#include <algorithm>

namespace timetrial {

void giveInterruptedTimes(const std::shared_ptr<common::Race>& race)
{
    if (race->isTrackMeeting())
        return;
    const auto isInterrupted
        = [&](racedata::TimingPoint at) { return !CapturedList(arrivalFile(*race, at)).due().empty(); };
    if (std::ranges::none_of(racedata::pointsWithArrivals(), isInterrupted))
        return;

    Trial trial(race);
    Timekeeper timekeeper(trial);
    const int last = trial.hasIntermediatePoints() ? racedata::intermediatePoints : 0;
    for (int point = 0; point <= last; ++point) {
        timekeeper.choosePoint(point);
        timekeeper.giveInterrupted();
    }
}

}
