#pragma once
#include "racedata/bibs/bib_rules.h"

/// What one registration list takes from another with the same riders: of an earlier stage, or on another computer. The
/// source is only read.
namespace racedata {

/// The riders' entries into another registration list: who has the same identity number gets these
/// columns, all others are added, not arrived. Start data, results and withdrawals there stay.
/// Without an identity number the licence tells who he is, or the name. Returns the number of rows written.
int sincronitzaInscripcio(const platform::Database& source, platform::Transaction& target);
/// The same with their start data, from another computer that times this very race.
int importaInscripcio(const platform::Database& source, platform::Transaction& target);
/// The same into the master of the stage race, where riders keep their bibs.
int copiaInscripcioChallenge(const platform::Database& source, platform::Transaction& target);
/// What such a change would do to the list, in words: bibs that it would give to somebody besides their riders, and
/// whose bib, name, category, race, chip or start it would replace. Nothing is stored.
QStringList replacedEntries(
    platform::Database& list, const EntryRules& rules, const std::function<void(platform::Transaction&)>& change);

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

/// The other stages have that change now, and know the riders of the first one's list by it (`handed_entries.h`).
void noteChangedEntries(const ChangedEntries& riders, platform::Transaction& list);

}
