#pragma once
#include "common/race/race_kind.h"
#include "racedata/conditions.h"
#include "racedata/entries/registration.h"
#include "racedata/rider.h"

/// Rows that go from one database into another. The source is only read.
namespace racedata {

/// Names of the columns that both tables have, but for `id`, as parts of a statement.
QStringList commonColumns(const platform::Database& source, const QString& sourceTable,
    const platform::Database& target, const QString& targetTable);

/// The riders' categories follow the masters or the challenge.
void copiaCategories(const platform::Database& source, platform::Transaction& target);

/// Whether riders bring their starts along. In a stage race each stage has its own.
enum class Starts { copied, left };
/// Riders without their results, on their way into another race.
int copiaCorredorsBase(const platform::Database& source, const QString& sourceTable, platform::Transaction& target,
    const QString& targetTable, Starts starts);

/// The riders' entries into another registration list: who has the same identity number gets these
/// columns, all others are added, not arrived. Start data, results and withdrawals there stay.
/// Without an identity number the licence tells who he is, or the name. Returns the number of rows written.
int sincronitzaInscripcio(const platform::Database& source, platform::Transaction& target);
/// The same with their start data, from another computer that times this very race.
int importaInscripcio(const platform::Database& source, platform::Transaction& target);
/// The same into the master of the stage race, where riders keep their bibs.
int copiaInscripcioChallenge(const platform::Database& source, platform::Transaction& target);

/// The riders of a registration list as they were entered, in the order of their ids.
std::vector<Rider> readEntries(const platform::Database& race);
/// Two readings of a list.
struct ChangedEntries {
    std::vector<Rider> before, now;
    std::vector<Rider> known; ///< as the other list knows them; of several entries of one id the last one counts
};
/// What has changed between them, into another list with the same riders: it changes there and nothing else does; who
/// is new is added, not arrived, and gets what was entered for him where he is known there already. A Failure when
/// somebody else there carries a bib that was given.
void storeChangedEntries(const ChangedEntries& riders, platform::Transaction& target, const EntryRules& rules);
/// The same into the master of the stage race.
void storeChangedEntriesInChallenge(const ChangedEntries& riders, platform::Transaction& target);

/// The other stages have that change now, and know the riders of the first one's list by it
/// (`entries/handed_entries.h`).
void noteChangedEntries(const ChangedEntries& riders, platform::Transaction& list);

/// The registration list with its results for challenge and screens: as at the finish
/// (`point` 0) or at timing point 1 to 4 of a time trial. `takes` may give a rider other places, or leave him out.
int copiaInscripcioBase(const platform::Database& source, const QString& sourceTable, platform::Transaction& target,
    const QString& targetTable, int point, const std::function<bool(Rider&)>& takes = {});

/// What the screens show of the standings of a challenge.
Columns<Rider> standingsColumns();

}
