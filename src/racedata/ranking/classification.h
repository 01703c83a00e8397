#pragma once
#include "common/office/print_titles.h"
#include "common/values/category_set.h"
#include "racedata/ranking/ranking.h"

/// One classification from beginning to end: order, ties, places, gaps. The whole field, a set
/// of categories or the marked riders are all ranked by the same rules.
namespace racedata {

/// Who can stand in a classification.
struct Entrants {
    common::CategorySet categories; ///< empty: all
    int race = 0; ///< of a day on which categories ride in several races, else 0
    QString competicio; ///< "C" competition riders, "P" popular ones, else both
    int bornFrom = 0; ///< the first year of birth; 0: all

    bool has(const Rider& rider) const;
};

/// Arrived, even if outside the time limit: such riders are ranked behind the others.
bool isRanked(const Rider& rider);

/// A heat takes the times of its riders away and leaves them places.
bool hasRiddenHeat(const Rider& rider, common::RaceKind kind);

/// "00:00:00" is no time, though it would win. Elsewhere heats, points or the timing say who does.
template <class Entry>
bool lacksTime(const Entry& finisher, common::RaceKind kind)
{
    return !common::rules::byPoints.holdsFor(kind) && !common::rules::heatsReplaceTimes.holdsFor(kind)
        && !common::rules::storedTotalsAreKept.holdsFor(kind)
        && common::RaceTime::stored(finisher.temps, finisher.centesimes) == common::RaceTime();
}

/// The first to arrive comes first, whatever his time.
bool ranksByArrival(const common::Ordering& order);
/// Where a race says nothing else.
common::Ordering orderByLapsAndTime();
/// Stages are ranked by arrival, which says nothing of riders who start apart: among them the time decides. A lap race
/// numbers the arrivals anew in each lap: riders who are laps behind come last all the same.
common::Ordering stageOrder(common::Ordering order, bool startsApart = false);

struct RankingRules {
    common::RaceKind kind;
    common::Ordering order;
    Columns<Rider> tied; ///< riders equal in all of these share a place
    TiedPoints points = TiedPoints::firstPlace;
    QString lapsWord; ///< behind the laps of a lapped rider

    static RankingRules of(
        const common::RegistreCursa& record, common::RaceKind kind, const common::PrintTitles& titles);
};

/// `clasificacio`, `exequo`, `puntometro`, `diferencia` and `Unitats`, in the order of the rules. Whoever is outside
/// the time limit comes last, even behind those who were lapped.
void classifica(std::vector<Rider>& riders, const RankingRules& rules);
/// The same for riders who stand in that order already.
void posaLlocs(std::vector<Rider>& inOrder, const RankingRules& rules);

/// Riders who took more than `percent` longer than the first become "F", the others lose it.
/// Without a time of the first nobody is too late; who has no time himself stays what he is, as
/// the riders taken out at 80 % are classified. The riders stand in their order.
void foraDeControl(std::vector<Rider>& riders, double percent);

}
