#pragma once
#include "platform/tables/database.h"

/// For classifications by nation or federation, these take the place of the riders' clubs or sponsors. Their own ones
/// wait in files beside the table.
namespace racedata {

enum class TeamText { club, publicitat };

/// In a race the saved texts follow the bibs; licence holders hardly have any, but keep their rows.
bool swapFollowsBibs(const platform::Database& database, const QString& table);
/// Saves the clubs or sponsors of all riders before they are written over, and puts them back. Of riders who share
/// a bib each gets his own. `substitutes` is such a file too, of what has taken their place: who still has that keeps
/// what is saved for him.
void desaPerDorsal(const platform::Database& database, const QString& table, TeamText which, const QString& path,
    const QString& substitutes = {});
int posaPerDorsal(platform::Transaction& transaction, const QString& table, TeamText which, const QString& path);

/// Where a race keeps what was saved, and its substitutes.
QStringList filesPerDorsal(TeamText which);
/// The same for any table of riders; several masters share a folder.
QStringList filesOfSwap(const platform::Database& database, const QString& table, TeamText which);

/// A club that was put in has another name now. It still stands for the riders' own clubs.
void renameSubstitute(platform::Transaction& transaction, const QString& table, const QString& from, const QString& to);
/// A copy of the table gets the riders' own clubs and sponsors, which may be swapped for others there.
void endSwapIn(platform::Transaction& transaction, const QString& copy, const QString& table);
/// For a table whose riders have their own, or are others now.
void forgetSwap(platform::Transaction& transaction, const QString& table);

}
