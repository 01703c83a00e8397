#pragma once
#include "racedata/conditions.h"
#include "racedata/rider.h"

/// Riders are grouped by club and sponsor, so these keep their texts alike. An empty
/// club or sponsor reaches nobody.
namespace racedata {

int canviaClub(platform::Transaction& transaction, const QString& table, const QString& from, const QString& to);

/// A sponsor for the riders of a club.
int posaPublicitat(platform::Transaction& transaction, const QString& table, const QString& club,
    const common::CategorySet& categories, const QString& sponsor);

/// The sponsor becomes the club of his riders, who then count for the teams.
int posaClubIMarca(platform::Transaction& transaction, const QString& table, const QString& sponsor,
    const common::CategorySet& categories);

/// A file of clubs, each followed by its sponsor: their number, then a line for each of these texts.
void writeSponsors(const QString& path, const QStringList& clubsAndSponsors);
/// Saves the sponsor of each club, as the first rider who has one has it.
void desaClubsCategories(const platform::Database& database, const QString& table,
    const common::CategorySet& categories, const QString& path);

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

/// A copy of the table gets the riders' own clubs and sponsors, which may be swapped for others there.
void endSwapIn(platform::Transaction& transaction, const QString& copy, const QString& table);
/// For a table whose riders have their own, or are others now.
void forgetSwap(platform::Transaction& transaction, const QString& table);

}
