#pragma once
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/entries/timed_clubs.h"
#include "racedata/timing/category_offsets.h"

namespace racedata {

/// Stands around a change of a race's riders: the files that name them by bib, their start offsets, their order of
/// arrival and what was timed for their clubs follow.
class ChangeOfRiders {
public:
    ChangeOfRiders(platform::Transaction& riders, const RacesByArrival& event)
        : files_(riders)
        , offsets_(riders, event)
        , arrivals_(riders, event)
        , clubs_(riders)
    {
    }

    /// After the change, before its commit. Gives what the operator should look at.
    QStringList follow()
    {
        QStringList remarks = {files_.follow(), offsets_.follow(), arrivals_.follow(), clubs_.follow()};
        remarks.removeAll({});
        return remarks;
    }

private:
    FilesByBib files_;
    CategoryOffsets offsets_; ///< with his time a finisher finds his place elsewhere
    ArrivalsByRace arrivals_;
    TimedClubs clubs_;
};

}
