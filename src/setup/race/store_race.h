#pragma once
#include "setup/race/race_entries.h"

#include <QDate>

/// Accepting the settings of a race.
namespace setup {

/// Stores the entries, which have to be in order: the record, the files beside it, and what a
/// challenge or stage race keeps of them for its next race. With another date the race's folder
/// gets another name first; when that fails, nothing is stored. Gives what the operator should look at: the order of
/// arrival, where other riders are in a race now; the way of the second race, where that of the first has changed.
/// Where it `wasDivided` into lap groups or races by its settings, and is not any more, these wait until it is again,
/// as another category or course may have been a mistake; a race that was split in two stays so.
QString desaDadesCursa(common::Race& race, RaceEntries entries, bool wasDivided = false);

/// Stores only what kind of race it is and which classifications it has, for windows that go by it. Gives what the
/// operator should look at.
QString desaTipus(common::Race& race, RaceEntries entries);

/// Whether a lap race that is still to be ridden would end after one lap, as nobody has entered its groups.
bool lacksLaps(const common::Race& race);

/// Within a change of the stored record: another category, with all that it brings and takes back. Where nobody has
/// chosen which categories are classified, they are the usual ones.
void putCategory(const common::Race& race, common::RegistreCursa& record, const QString& category);

/// The race is open to other categories now. Gives what the operator should look at.
QString actualitzaCategories(common::Race& race);

/// The rule for teams gives way to a usual one as long as the race's category does not have it, and the time limit goes
/// where its kind has none.
void followCategory(common::Race& race);

/// Makes one race of a divided one, with the way of the first.
void joinRaces(common::RegistreCursa& record, common::RaceKind kind);

/// Where the race lies once it has this date.
QString folderOn(const common::Race& race, QDate date);
/// Why the race cannot lie under this date; empty when it can.
QString faultOfDate(const common::Race& race, QDate date);

/// Rewrites "dadesCursa.txt" from `record`, which may have the counts of one race of an event: its `number`. Throws a
/// Failure without the printed words.
void escriureCapcalera(const common::Race& race, const common::RegistreCursa& record, int number = 0);

/// A prologue has no team classification. A stage that is none has one if its stage race has.
void desaProleg(common::Race& race, bool proleg);

}
