#pragma once
#include "common/race/race.h"
#include "racedata/conditions.h"
#include "racedata/team.h"

/// The table `equips` of a race: a row for each club with riders. It follows the registration
/// list; only the sports directors are its own, and they outlive it in "Directors.txt".
namespace files {
inline const QString teamPoints = QStringLiteral("puntsAdEquips.pts"); ///< additional points by club
inline const QString timedTeams = QStringLiteral("ravodEquips.dat"); ///< starts and times of a team time trial
}

namespace racedata {

/// Five lines for each team: club, licence, name, surname and telephone.
void desaDirectors(const platform::Database& database, const QString& path);
void carregaDirectors(platform::Transaction& transaction, const QString& path);
/// By the club: a second computer may have made the table anew. What it has entered in other columns stays.
/// False when nobody rides for that club any more.
bool canviaDirector(platform::Transaction& transaction, const Team& before, const Team& after);

/// Two lines for each team: club and additional points.
void desaPuntsAdicionals(const platform::Database& database, const QString& path);
/// Into the rows of the clubs, or of their riders.
void carregaPuntsAdicionals(platform::Transaction& transaction, const QString& table, const QString& path);

/// A club has a new name. Its row follows, and what the files in the race's folder hold for it, unless a club of that
/// name has its own. The files stay as they were should the transaction fail.
void canviaNomEquip(platform::Transaction& transaction, const QString& from, const QString& to);
/// In the files alone, beside a database that is no race.
void canviaNomEquip(const QString& folder, const QString& from, const QString& to);

/// Brings the table up to date with the riders, their sponsors, the directors and the additional points. New clubs are
/// numbered behind those that stay, in the order of their names. What a club has besides stays: the series counts what
/// the last classification gave it, and another computer may be timing its team.
void gravaEquips(platform::Transaction& transaction, const common::Race& race);

/// The teams as the registration lists have them, by their names: those with riders in competition, and the number of
/// these.
std::vector<Team> equipsInscrits(const common::Race& race);

}
