#pragma once
#include "challenge/standings/race_result.h"
#include "common/series/registre_challenge.h"
#include "racedata/ranking/countback.h"
#include "racedata/rider.h"
#include "racedata/team.h"

/// A series after some of its races: every rider and team with totals and race-by-race results. Members are named as
/// the columns, so that `racedata::sortBy` and its kin rank these rows by the orders that the settings hold.
namespace challenge {

/// Of the members of Rider these are filled: who he is and how he was entered in his last race; `retirat` (withdrawn:
/// out of the standings) and `etapaRet`; `nVoltes` by time: how far he rode in all races; `tempsTotal` and
/// `centesimesTotals`; `ultimaClas`; `puntsReg`; points, places and last pass of the special classifications; the
/// prizes; `clasificacio`, `exequo` and `clasChallenge...`.
///
/// Texts of places are counters of two digits, first places first, so the greater text is the better one.
struct RiderStanding : racedata::Rider {
    double punts = 0; ///< of the races that count
    double puntsCat = 0;
    double puntsVolta = 0;
    QString llocs; ///< as many counters as the settings compare, at least one
    QString llocsCat;
    QString llocsVolta;
    int UltimaclasCat = 0; ///< as `ultimaClas`: the place in the last race, `noPlace` without one
    int UltimaclasVol = 0;
    double puntometre = 0; ///< sum of the place values
    QString llocsMunt; ///< five counters; `llocsCatPort` says the same
    std::vector<RiderResult> results; ///< one for each race of the standings, race 1 first

    /// How often he finished in this place.
    int timesPlaced(int place, Strand strand = Strand::general) const;

    bool operator==(const RiderStanding&) const = default;
};

/// Where a rider's total in a strand stands.
struct StrandColumns {
    Strand strand;
    double RiderStanding::*punts;
    QString RiderStanding::*llocs;
    int RiderStanding::*ultimaClas;
};
inline constexpr std::array<StrandColumns, 3> strandColumns = {{
    {Strand::general, &RiderStanding::punts, &RiderStanding::llocs, &RiderStanding::ultimaClas},
    {Strand::category, &RiderStanding::puntsCat, &RiderStanding::llocsCat, &RiderStanding::UltimaclasCat},
    {Strand::lapGroup, &RiderStanding::puntsVolta, &RiderStanding::llocsVolta, &RiderStanding::UltimaclasVol},
}};

/// Of the members of Team these are filled: club, sponsor and director; `retirat`, `copa`, `numeroCorredors`;
/// `numeroClas`: how many riders were counted in all races; `tempsTotal` and `centesimesTotals`; `primerClas`;
/// `clasificacio` and `exequo`; `premiClub` and `dietas`.
struct TeamStanding : racedata::Team {
    double punts = 0;
    QString llocs; ///< a counter for each place that a team can take
    int ultimaClas = 0; ///< the place in the last race, `noPlace` without one
    double puntometre = 0;
    std::vector<TeamResult> results;

    bool operator==(const TeamStanding&) const = default;
};

/// Sorts behind every place.
inline constexpr int noPlace = 9999;
/// Places beyond it break no ties.
inline constexpr int lastCountedPlace = 124;

/// The countback of the first `places`: how often `placeOf(result)` is each of them.
template <class Result, class PlaceOf>
QString countersOf(const std::vector<Result>& results, int places, PlaceOf placeOf)
{
    QString counters = racedata::noPlaces(places);
    for (const Result& result : results)
        if (const int place = placeOf(result); place <= lastCountedPlace)
            racedata::countPlace(counters, place);
    return counters;
}

/// Whether the series has this special classification.
bool isHeld(const common::RegistreChallenge& settings, racedata::Special kind);

/// A race as the standings remember it.
struct CountedRace {
    QString name; ///< of its folder
    bool hasPriority = false; ///< it counts before a rider's best ones
    double km = 0; ///< in whole tenths; kept for 60 races
    std::optional<common::RaceTime> winnerTime = {}; ///< kept for 30 races
    int started = 0;
    int classified = 0;
    int withdrawn = 0;
    int outsideLimit = 0;
    bool senseArribada = false; ///< the last one, at the official's wish: its passes count for all, its places for none

    bool operator==(const CountedRace&) const = default;
};

struct Standings {
    common::RegistreChallenge settings;
    std::vector<CountedRace> races = {};
    std::vector<RiderStanding> riders = {}; ///< in the order in which they joined; `id` tells them apart
    std::vector<TeamStanding> teams = {};
    std::vector<TeamStanding> teams2 = {}; ///< of the second team classification

    /// They are provisional, and in a stage race everybody looks withdrawn.
    bool lackTheLastFinish() const;
    /// To any rider.
    bool pays(double racedata::Rider::*prize) const;

    bool operator==(const Standings&) const = default;
};

/// A rider's points in the order in which they count: the races with priority, the latest first, then the others from
/// best to worst. One for each race.
std::vector<double> ordenaMillorsResultats(
    const RiderStanding& rider, const std::vector<CountedRace>& races, Strand strand);

}

namespace racedata {

template <>
const std::vector<ColumnOf<challenge::RiderStanding>>& columnsOf<challenge::RiderStanding>();
template <>
const std::vector<ColumnOf<challenge::TeamStanding>>& columnsOf<challenge::TeamStanding>();

}
