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

}
