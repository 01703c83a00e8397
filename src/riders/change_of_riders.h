#pragma once
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/clubs/timed_clubs.h"
#include "racedata/entries/kept_withdrawals.h"
#include "racedata/ranking/sprints_by_race.h"
#include "racedata/timing/category_offsets.h"
#include "racedata/timing/returned_starters.h"

/// A race remembers by their ids, which it gives nobody else, what its riders had, until they come back:
/// - out of another race or from "DNS" to their arrivals (`arrivals/kept_arrivals.h`), from "DNS" to an earlier
///   withdrawal (`entries/kept_withdrawals.h`), into their category to its start offset (`timing/kept_offsets.h`);
/// - with a copy of the registration list, if they were deleted, to their places at passes and sprints
///   (`bibs/kept_places.h`) and to their starts in a time trial (`timing/kept_starts.h`); if the whole list was
///   emptied, to the bibs that have what is theirs (`bibs/awaited_riders.h`).
/// Who stays in the list while a copy takes its place keeps his start by `kept_starts.h`, too, and his result by
/// `arrivals/results_beside_copy.h`. All of these stand in `racedata/`.
namespace riders {

/// Stands around a change of a race's riders, and has all follow that goes by them: the files that name them by bib,
/// their start offsets, their order of arrival, what was timed for their clubs; and the points and starts of those who
/// withdraw or come back.
class ChangeOfRiders {
public:
    ChangeOfRiders(platform::Transaction& riders, const common::Race& event);
    /// For work that has no `Race`, and takes entries from elsewhere: nobody who stays in the list withdraws by it, or
    /// comes back.
    ChangeOfRiders(platform::Transaction& riders, const racedata::EventPlan& event);

    /// After the change, before its commit. Gives what the operator should look at.
    QStringList follow();

private:
    struct Withdrawals {
        const common::Race& event;
        racedata::KeptWithdrawals kept;
        racedata::PointsOfWithdrawn points;
        racedata::ReturnedStarters starters;
    };

    racedata::FilesByBib files_;
    racedata::CategoryOffsets offsets_;
    racedata::ArrivalsByRace arrivals_;
    racedata::TimedClubs clubs_;
    std::optional<Withdrawals> withdrawals_;
};

}
