#pragma once
#include "common/race/linked_race.h"
#include "mtb/link/other_computer.h"
#include "mtb/race/lap_race.h"

/// What was read from another computer goes into the race here: all of it or, after a Failure, nothing. The riders'
/// results follow with the next classification.
namespace mtb {

using Withdrawals = std::vector<OtherComputer::Withdrawal>;
/// Bibs of the whole event.
struct WithdrawalsTaken {
    std::vector<int> withdrawn; ///< here too by now
    std::vector<int> onlyHere; ///< for the operator, who knows whether they ride on
};
/// The lap is that of the other computer. What stood here is kept in "003volta.BAK". Where its `clock` counts from the
/// same start as the one here, its passes follow that start too when it is put right.
/// Whoever has withdrawn there has done so here too; those here stay withdrawn.
WithdrawalsTaken takeOverLap(LapRace& race, int lap, const LapPasses& passes, const Withdrawals& withdrawn,
    const std::optional<common::ClockStart>& clock = {});
/// A lap that came on a drive; the withdrawals stay.
void recoverLap(LapRace& race, int lap, const LapPasses& passes);
/// The passes there that follow the last real one here, with the same `clock`; returns how many.
int appendPasses(LapRace& race, int lap, const LapPasses& there, const std::optional<common::ClockStart>& clock = {});
/// At the end of the lap.
void addPasses(LapRace& race, int lap, const LapPasses& added);
/// What tells when somebody passed there by the clock here.
struct LapsThere {
    std::vector<LapPasses> laps; ///< from the first one
    std::optional<common::ClockStart> clock = {};

    /// Empty for one that was not read.
    LapPasses lap(int number) const { return number <= int(laps.size()) ? laps[size_t(number - 1)] : LapPasses(); }
};
/// Who is missing here comes in where those whom both have seen are ahead of him and behind him as there. Between him
/// and riders whom only this computer has the times decide. He gets his time there by the clock of this race, as far as
/// it lies between those of his neighbours. Returns whose time is a guess, as too little tells that clock. Where
/// nothing does, they have the time of the one ahead, and stand at the end if nobody was seen by both.
std::vector<int> insertMissing(LapRace& race, int lap, const LapsThere& there);

/// The files that a whole race from elsewhere replaces also where it has none: its passes must not mix with those here.
QStringList filesOfTiming(const LapRace& race);
/// Whose passes go then, of any lap and race of the event.
std::vector<int> bibsOnlyHere(const LapRace& race, const common::RaceCopy& there);

struct ImportedEntries {
    int changed = 0; ///< rows
    std::vector<int> abandoned; ///< bibs that have passed, and that nobody carries any more
    QString remark; ///< on places at passes that were theirs, and of the other stages of a stage race
};
/// Riders who are here too get the other's data and starts, new ones are added. Results and withdrawals stay.
ImportedEntries importRegistrations(LapRace& race, const QString& database);
/// What that would replace, for the operator.
QStringList replacedByImport(const LapRace& race, const QString& database);

}
