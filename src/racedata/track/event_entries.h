#pragma once
#include "common/race/race.h"
#include "racedata/conditions.h"
#include "racedata/track/entrant.h"

/// Who rides in an event of a track meeting, and under which bib. `event` is its key, the name of its table.
namespace racedata {

/// Why a rider cannot be in any event: only an identity number of his own says there who he is. Empty when he can.
QString faultOfIdentity(const platform::Database& database, const QString& DNI);
/// Whether the rider with this very identity number is entered.
bool buscaCorredorProva(const platform::Database& database, const QString& event, const QString& DNI);
/// He is entered, and has been classified or will be.
bool hasEventResult(const platform::Database& database, const QString& event, const QString& DNI);
/// Somebody has. Nobody as long as the event has no table.
bool hasResults(const platform::Database& database, const QString& event);

/// The ids, in the registration list, of these entrants and of all who share a bib with one of them: of a pair one
/// carries the result. Nobody as long as the event has no table.
QSet<int> ridersWithPartners(const platform::Database& database, const QString& event, const Condition& entrants);
/// The same of all who have taken part in the event, also without a result.
QSet<int> ridersWhoStarted(const common::Race& meeting, const QString& event);

/// Enters a rider who is not in the event yet, and answers his bib there: the one wanted or, when that is taken, the
/// lowest free one above. Bib 0 and the bibs of a Madison may be shared. A Failure for a rider without identity
/// number of his own, and when no bib is left.
int insereixCorredorProva(platform::Transaction& transaction, const common::Race& meeting, const QString& event,
    const QString& DNI, int dorsal);
/// With his result. Says which places at sprints are nobody's from now on.
QString esborraCorredorProva(platform::Transaction& transaction, const QString& event, const QString& DNI);
/// His places at sprints follow. Says which ones, and which are nobody's from now on.
QString canviaDorsalProva(platform::Transaction& transaction, const QString& event, const QString& DNI, int dorsal);

/// The lowest bib from this one on that nobody carries in the event.
std::optional<int> freeEventBib(const platform::Database& database, const QString& event, int from);

/// The result of a Madison pair is that of its bib. When the rider who holds it leaves the bib, his partner holds it.
void leaveResultToPartner(platform::Transaction& transaction, const QString& event, const Condition& leaving);

/// Madison bibs that are not carried by exactly two riders, from the lowest.
std::vector<int> unpairedBibs(const std::vector<Entrant>& entrants);
/// Of the two riders on a bib one stands for the pair, with both names; the other counts as withdrawn. Who stands for
/// a pair, or has a result, goes on doing so. Other bibs are left alone.
void formaParelles(std::vector<Entrant>& entrants);

}
