#pragma once
#include "platform/tables/database.h"

/// A race remembers by their ids what its riders had, until they come back:
/// - out of another race or from "DNS" to their arrivals (`arrivals/kept_arrivals.h`), from "DNS" to an earlier
///   withdrawal (`entries/kept_withdrawals.h`), into their category to its start offset (`timing/kept_offsets.h`);
/// - with a copy of the registration list, if they were deleted, to their places at passes and sprints
///   (`bibs/kept_places.h`) and to their starts in a time trial (`timing/kept_starts.h`); if the whole list was
///   emptied, to the bibs that have what is theirs (`bibs/awaited_riders.h`).
/// Who stays in the list while a copy takes its place keeps his start by `kept_starts.h`, too, and his result by
/// `arrivals/results_beside_copy.h`.
namespace racedata {

/// In older races whoever is registered next gets the id of a deleted rider.
bool keepsIds(const platform::Database& race);

/// So that nobody gets what the table `kept` has of a deleted one there.
void forgetDeletedRiders(platform::Transaction& riders, const QString& kept);

}
