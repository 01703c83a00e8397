#pragma once
#include "platform/tables/database.h"
#include "racedata/arrivals/finisher.h"
#include "racedata/conditions.h"

#include <QHash>

/// The arrivals of races that riders have left since, by another category of theirs or of the race, or by "DNS". They
/// are kept whole, as the gaps in their numbers close, until the riders come back: a wrong category is often put right
/// by one that is wrong too.
namespace racedata {

/// What an arrival consists of.
const Columns<Finisher>& columnsOfArrival();

/// In their order; `race` is a name for it that outlasts its number. None when nobody is away.
std::vector<Finisher> keptArrivals(const platform::Database& riders, const QString& race);
void keepArrivals(platform::Transaction& riders, const QString& race, const std::vector<Finisher>& arrivals);
/// Whoever has "DNS" and a finish: one of them is a mistake.
Condition areAbsentWithFinish();
/// An arrival that is kept for the race of its rider, though he has arrived no longer, was deleted there: it comes
/// back in no other race either.
void forgetOutdatedArrivals(platform::Transaction& riders, const QString& race, const Condition& ridersOfRace);

/// Start offsets may have changed his time since.
bool crossedWhen(const Finisher& rider, const Finisher& was);

/// `arrivals`, and in one order with them whoever is `kept` and missing there. He stands among the others as he was
/// kept, also where these have been put right since. Only who is new to him, or has got another time, is ahead of him
/// by a better result, or by the same one if he has crossed first by `placesAtLine`. Numbers change only where the gaps
/// have been closed.
std::vector<Finisher> withThoseAway(
    const std::vector<Finisher>& arrivals, const std::vector<Finisher>& kept, const QHash<int, int>& placesAtLine);

}
