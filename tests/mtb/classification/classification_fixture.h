#pragma once
#include "mtb/lap_fixture.h"

namespace mtb {

using Kind = View::Kind;
using racedata::Status;

/// A base, so that it outlives the race.
struct OtherSport {
    std::optional<common::Installation> triathlon_;
};

/// Races whose riders pass by, and the lists that come of it.
class LapClassification : protected OtherSport, public TimedLapEvent {
protected:
    /// 3 and 6 start two minutes later and ride two laps; 4 is lapped; 5 is still on the course.
    void rideTwoGroups()
    {
        start(7, twoGroups());
        ride("1@10:00 2@10:10 5@11:00 6@13:00 3@13:30 4@15:00 | 2@20:00 1@20:05 5@22:00 3@25:00 6@25:01 "
             "| 1@30:00 4@30:02 2@30:30");
    }
    void startTriathlon(int riders, int takings = 3, common::RaceCategory category = common::RaceCategory::triatlo)
    {
        prepareTriathlon(riders, takings, category);
        open();
        race_->startClock();
    }
};

}
