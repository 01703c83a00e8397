#pragma once
#include "road/arrivals/arrival_book.h"
#include "road/notices/official.h"

/// What the official should know of a result that he is changing, or has changed just now. A remark is empty where
/// there is nothing to be said.
namespace road {

/// A race of schools that has no type passes for one in which all start together. It may be a time trial, whose times
/// do not follow each other.
QString remarkOnMissingType(const ArrivalBook& book);

/// The rider is outside the limit.
QString remarkOnLimit(const ArrivalBook& book, int dorsal);
/// Of a downhill, which was drawn up without him. `before` is as he was until now.
QString remarkOnSecondRun(const ArrivalBook& book, const racedata::Finisher& before);

/// His time was corrected, and `next` behind him still has the one that he had `before`: mostly they came in together.
QString remarkOnThoseWithHim(
    const ArrivalBook& book, const racedata::Finisher& before, const racedata::Arrivals::Row& next);

/// Of an arrival or a withdrawal.
EntryDoubt doubtAboutDeleting(const racedata::Finisher& rider);
/// What he has lost with it, or has again without anybody entering it.
QString remarkOnDeletion(const ArrivalBook& book, const racedata::Finisher& before);

}
