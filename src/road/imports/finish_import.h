#pragma once
#include "road/arrivals/arrival_book.h"
#include "road/imports/finish_files.h"

namespace road {

/// Enters a whole finish behind the arrivals, in one transaction and with the checks of a typed bib. `entersAgain` is
/// asked once when some have arrived already; else they are left out. The report names every line that was not taken.
riders::ImportReport enterFinishes(
    ArrivalBook& book, const TakenFinishes& taken, const std::function<bool(int riders)>& entersAgain);
/// The same for a file; `entersAgain` is also told what follows from it for their places, if anything does. In a time
/// trial one with hours of the day is refused with a Failure: by these whoever crossed the line first would win. It may
/// be a corrected one: whoever has arrived before and no longer stands in it is named, as he is in front of the others
/// now, and so is who had another result or stood elsewhere among the others: a relegation is to be made again.
riders::ImportReport enterFinishFile(ArrivalBook& book, const TakenFinishes& taken,
    const std::function<bool(int riders, const QString& consequence)>& entersAgain);

}
