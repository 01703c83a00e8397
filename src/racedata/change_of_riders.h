#pragma once
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/entries/timed_clubs.h"
#include "racedata/timing/category_offsets.h"

/// A race remembers by their ids, which it gives nobody else, what its riders had, until they come back:
/// - out of another race or from "DNS" to their arrivals (`arrivals/kept_arrivals.h`), from "DNS" to an earlier
///   withdrawal (`entries/kept_withdrawals.h`), into their category to its start offset (`timing/kept_offsets.h`);
/// - with a copy of the registration list, if they were deleted, to their places at passes and sprints
///   (`bibs/kept_places.h`) and to their starts in a time trial (`timing/kept_starts.h`); if the whole list was
///   emptied, to the bibs that have what is theirs (`bibs/awaited_riders.h`).
/// Who stays in the list while a copy takes its place keeps his start by `kept_starts.h`, too, and his result by
/// `arrivals/results_beside_copy.h`.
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
