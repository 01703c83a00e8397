#pragma once
#include "common/values/times.h"
#include "printing/race/rider_columns.h"

/// The columns that the lists of a race share, so that one list stands under the other. Which
/// there are depends on the kind of race.
namespace printing {

/// Place, bib, name, category and club; in relays the team and its riders.
RiderColumns riderColumns(const ClassifiedRace& race);
/// The same with licence and nation; `blanks` stand around the nation.
RiderColumns licenceColumns(const ClassifiedRace& race, int blanks = 2);
/// With licence and identity number, for the official report.
RiderColumns officialColumns(const ClassifiedRace& race);
/// Length of the rule under the first two.
int riderRule(const ClassifiedRace& race);

/// What decides the race: laps and points, or the time.
RiderColumns timeColumns(const ClassifiedRace& race);
/// The same for lists without a gap column: lapped riders have their laps in place of the time.
RiderColumns timeOrLapsColumns(const ClassifiedRace& race);
/// Fractions of a second and the gap to the first, where times decide.
RiderColumns gapColumns(const ClassifiedRace& race);
/// How much longer the rule is with both.
int timeRule(const ClassifiedRace& race);

/// Time and gap behind `licenceColumns`. Riders in the time of the first have a word for it.
RiderColumns licenceTimeColumns(const ClassifiedRace& race);
int licenceTimeRule(const ClassifiedRace& race);

/// Whole seconds gained on the way, and those of a penalty: "-70", "+20", "-13 +20". Nothing without either.
QString bonusAndPenalty(const QString& bonus, const QString& penalty);
/// At the end of a line.
RiderColumns bonusColumn();

/// Of a downhill race; nothing when it was not ridden, or ended before it began.
std::optional<common::RaceTime> firstRun(const racedata::Rider& rider);
std::optional<common::RaceTime> secondRun(const racedata::Rider& rider);
/// Both runs, the total and the gap, and which bonus or penalty is in them.
RiderColumns runColumns();

/// A line of the stage summary, which is 66 characters wide; `result` shows the time or the gap.
RiderColumns summaryColumns(const ClassifiedRace& race, QString (*result)(const RiderRow&));

}
