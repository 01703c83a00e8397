#pragma once
#include "common/values/loss.h"
#include "riders/list/rider_list.h"

/// What the operator has to know of riders whom the list does not show, or before some of them go.
namespace riders {

/// Why a registered rider rides in no race, or where he is when he is not listed; empty for all others.
QString whyMissing(const RiderList& list, int rider);
/// Which command shows the registered riders whose category the race does not admit, and where it can be admitted.
/// Without a category it is about several.
QString whatToDoWithNotAdmitted(const RiderList& list, const QString& category = {});

/// For a question about many: the first of them, a line each, and how many more there are.
QStringList namesOf(const std::vector<racedata::Rider>& riders);
/// When riders go: behind the question it names who of them has arrived.
common::Loss lossOf(const RiderTable& list, const QString& question, const std::vector<racedata::Rider>& riders);
/// The same of the whole list, which goes into the automatic backup: a finish that only this one has is lost too.
common::Loss lossOf(const RiderTable& list, const QString& question);
/// When a copy brings riders back as not arrived: nothing as long as nobody has come in or withdrawn.
common::Loss lossOfResults(const RiderTable& list);
/// For the question before other people come into the list: what was entered at the passes of its race stays there, for
/// the bibs. Empty when nothing was.
QString placesThatStay(const RiderTable& list);

}
