#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"
#include "racedata/conditions.h"
#include "racedata/event_race.h"
#include "racedata/rider.h"

#include <QSet>

/// Who may wear which bib in a race, and which ones are free.
namespace racedata {

/// How a race treats its entries.
struct EntryRules {
    common::RaceKind kind;
    int maximCorredorsEquip = 0; ///< 0 without a limit
    /// Those in view, among whom a bib is unique though each race has its own; none: those of the rider's race.
    common::CategorySet categories;
    /// All that the race is open to. Another of its races may repeat a bib; whoever has a category that
    /// is not open, is misspelt, or rides in none of them still wears his.
    common::CategorySet admitted = {};
    /// Those of the event that are told apart by their categories.
    std::vector<EventRace> races = {};
    /// The operator has chosen that riders of a team time trial may wear the same bib.
    bool mayRepeat = false;
    /// One window times all races of the event, and knows the riders by their bibs alone.
    bool areRacesTimedTogether = false;
    /// Of riders who may still come and bring theirs along: nobody else is offered one of these.
    QSet<int> bibsToCome = {};

    static EntryRules of(const common::Race& race);
    /// Nothing for who rides in none of `races`.
    const EventRace* raceOf(const Rider& rider) const;
    /// Those among whom a bib is unique.
    Condition sharingBibs() const;
    /// The categories that race; at a schools event all that are open, as nobody knows for which race a bib is.
    common::CategorySet raced() const;
    /// Those of other categories; nobody in a table of licence holders.
    Condition withoutRace() const;
    /// Riders who may share a bib: 1, or a team of 3 or 4.
    int ridersPerBib() const;
};

/// The highest bib; 0 in an empty table.
int buscaUltimDorsal(
    const platform::Database& database, const QString& table, const common::CategorySet& categories = {});
/// Each race of the event has numbers of its own, instead of going on from the others: most bibs of one of them are
/// worn in others too. A single bib tells nothing then, as it may be mistyped. As long as no two races tell, only those
/// of a schools event have their own.
bool haveRacesOwnBibs(const platform::Database& database, const QString& table, const EntryRules& rules);
/// Those among whom a new bib must be free: also the riders of the other races, unless these have their own.
Condition sharingNewBibs(const platform::Database& database, const QString& table, const EntryRules& rules);
/// The bibs of these riders.
QSet<int> dorsals(const platform::Database& database, const QString& table, const Condition& riders);
/// The lowest bib above the given one that none of them carries, and nobody is going to bring along.
int buscaDorsalLliure(const platform::Database& database, const QString& table, int above, const EntryRules& rules);

/// Bibs that more riders carry than may share one, lowest first.
std::vector<int> dorsalsRepetits(const platform::Database& database, const QString& table, const EntryRules& rules);

/// The first leg of a relay, 'a' to 'd', that nobody in the team rides.
QString freeLeg(const std::vector<Rider>& team);

/// The place of a new rider behind the last bib: the next free one, in relays the first free leg of the last team.
struct NextPlace {
    int dorsal = 1;
    QString copa; ///< the leg, 'a' to 'd'; empty outside relays
};
NextPlace placeBehind(int last, const platform::Database& database, const QString& table, const EntryRules& rules);
/// Behind all others.
NextPlace nextPlace(const platform::Database& database, const QString& table, const EntryRules& rules);

}
