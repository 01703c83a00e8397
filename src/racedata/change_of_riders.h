#pragma once
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/bibs/files_by_bib.h"

namespace racedata {

/// Stands around a change of a race's riders: the files that name them by bib, and their order of arrival, follow.
class ChangeOfRiders {
public:
    ChangeOfRiders(platform::Transaction& riders, const RacesByArrival& event)
        : files_(riders)
        , arrivals_(riders, event)
    {
    }

    /// After the change, before its commit. Gives what the operator should look at.
    QStringList follow()
    {
        QStringList remarks = {files_.follow(), arrivals_.follow()};
        remarks.removeAll({});
        return remarks;
    }

private:
    FilesByBib files_;
    ArrivalsByRace arrivals_;
};

}
