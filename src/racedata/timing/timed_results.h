#pragma once
#include "common/race/registre_cursa.h"
#include "racedata/timing/starter.h"

#include <array>

/// From what the clock read to the results of those who start one by one.
namespace racedata {

/// What makes a rider's total.
struct TotalRule {
    enum Run { betterRun, secondRun };

    TotalRule(Run counted = betterRun, bool addsBonuses = false)
        : run(counted)
        , withBonuses(addsBonuses)
    {
    }
    bool operator==(const TotalRule&) const = default;

    Run run; ///< which of two runs counts
    bool withBonuses; ///< his bonuses and penalty are in the total
};

/// `added` is what penalty and bonuses make of his time. Nothing without the run that counts.
std::optional<common::RaceTime> totalOfRuns(std::optional<common::RaceTime> first,
    std::optional<common::RaceTime> second, common::RaceTime added, TotalRule rule);

/// From the start to the arrival; without a start from 0. Nothing for an arrival before the start, or 100 hours after.
std::optional<common::RaceTime> elapsed(std::optional<common::RaceTime> start, std::optional<common::RaceTime> arrival);

/// The one way to `tempsTotal`. Unless he has withdrawn, he has arrived exactly when he has one.
void posaTempsTotal(Starter& starter, int serie, TotalRule rule);

/// He passed there when the clock read `arrival`; nothing takes his time away again. At the finish his total and his
/// status follow.
void desaTempsCorredor(Starter& starter, TimingPoint at, std::optional<common::RaceTime> arrival, TotalRule rule);

/// After his start has changed: his times at the points on the way, that of the run, and his total.
void calculaTempsCursa(Starter& starter, int serie, TotalRule rule);

/// How many riders have a time at each point.
std::array<int, intermediatePoints> comptaPasosIntermedis(const Starters& starters);

/// "12:34,007" for both runs and the total: `serie1`, `serie2`, `millorserie` of the registration list.
void posaSeries(platform::Transaction& transaction);

/// What the riders of a team that was timed take into the general classification, numbered as in the race's record.
enum class TeamTime { withLongestDelay, ownTimes, onlyForTheTeam };
TeamTime teamTimeOf(const common::RegistreCursa& record);

/// After a team time trial: numbers the riders in the order of their times.
void renumeraArribades(Starters& riders, const common::RegistreCursa& record);

}
