#pragma once
#include <cstdint>
#include <initializer_list>

/// What kind of race it is, and every rule that hangs on it. Race types and race categories
/// are told by their position in "tipos Carrera.dat" and "Categoria Carrera.dat"; stored
/// races hold the words, so the words never change.
namespace common {

enum class RaceType {
    none, ///< an older race without a type: as `linea`
    linea,
    contrarrellotgeIndividual,
    contrarrellotgeEquips,
    sprintsPerPunts,
    sprintsPerTemps,
    eliminacio,
    cicloCross,
    teamRelay,
    resistencia,
    gynkama,
    contrarrellotgeGrups,
    skySpeed,
};

enum class RaceCategory {
    none,
    infantils,
    escoles,
    cadets,
    juniors,
    elitesSub23,
    elitesUci,
    mastersCs,
    veterans,
    feminas,
    social,
    opens,
    mountainBike,
    kidsCup,
    cicloCross,
    descens,
    tandems,
    cicloturisme,
    arbitres,
    atletisme,
    acreditats,
    pista,
    triatlo,
    duatlo,
    generals,
};

struct RaceKind {
    RaceType type = RaceType::linea;
    RaceCategory category = RaceCategory::none;
    bool circuit = false;
};

/// The race types and race categories for which something holds.
class Rule {
public:
    constexpr Rule(std::initializer_list<RaceType> types, std::initializer_list<RaceCategory> categories = {})
    {
        for (const RaceType type : types)
            types_ |= bit(type);
        for (const RaceCategory category : categories)
            categories_ |= bit(category);
    }
    constexpr Rule(std::initializer_list<RaceCategory> categories)
        : Rule(std::initializer_list<RaceType>{}, categories)
    {
    }

    /// One of the two is enough.
    constexpr bool holdsFor(const RaceKind& kind) const { return holdsFor(kind.type) || holdsFor(kind.category); }
    constexpr bool holdsFor(RaceType type) const { return types_ & bit(type); }
    constexpr bool holdsFor(RaceCategory category) const { return categories_ & bit(category); }

private:
    template <class Position>
    static constexpr std::uint32_t bit(Position position)
    {
        return std::uint32_t(1) << int(position);
    }

    std::uint32_t types_ = 0;
    std::uint32_t categories_ = 0;
};

/// One line a rule. A window or report that treats a kind of race apart asks here.
namespace rules {
using T = RaceType;
using C = RaceCategory;

// clang-format off

// Setting up
inline constexpr Rule alwaysOnCircuit{{T::sprintsPerPunts, T::sprintsPerTemps, T::eliminacio}, {C::escoles, C::kidsCup, C::triatlo, C::duatlo}};
inline constexpr Rule longTimeLimitProposed{T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups}; ///< 33 %, else 10 %
inline constexpr Rule withoutDistance{T::eliminacio}; ///< laps and kilometres stay 0
inline constexpr Rule canBePrologue{T::contrarrellotgeIndividual};
inline constexpr Rule startsInGroups{T::contrarrellotgeGrups};
inline constexpr Rule withLapGroups{C::mountainBike, C::cicloCross, C::atletisme}; ///< laps and distance by category group
inline constexpr Rule withoutLapGroups{T::contrarrellotgeGrups}; ///< all the same
inline constexpr Rule runsWithoutLapGroups{T::contrarrellotgeIndividual}; ///< mountain runs only
inline constexpr Rule isTimeTrialOnly{C::descens};
inline constexpr Rule withoutIntermediatePasses{C::escoles, C::descens};
inline constexpr Rule teamsOnlyByPlaces{T::sprintsPerPunts, T::eliminacio}; ///< team kinds 3 to 5
inline constexpr Rule teamsOnlyByTime{T::sprintsPerTemps}; ///< team kinds 0 to 2
inline constexpr Rule teamsOnlyByCupPoints{C::escoles}; ///< team kind 9
inline constexpr Rule withTeamCupPoints{C::escoles, C::mountainBike, C::kidsCup, C::cicloCross, C::atletisme};
inline constexpr Rule isTeamTimeTrial{T::contrarrellotgeEquips};
inline constexpr Rule isTriathlon{C::triatlo, C::duatlo};
inline constexpr Rule withTwoLegs{C::duatlo}; ///< a triathlon has three

// Main window
inline constexpr Rule withTimeTrialTiming{{T::contrarrellotgeIndividual, T::contrarrellotgeEquips, T::gynkama, T::contrarrellotgeGrups}, {C::descens}};
inline constexpr Rule withoutTiming{C::escoles};

// Several races in one event, each with its categories and its type
inline constexpr Rule withSeveralRaces{C::escoles, C::kidsCup};
inline constexpr Rule withFixedCategories{T::contrarrellotgeGrups}; ///< men ride the first race, women the second
inline constexpr Rule racesStartApart{C::mountainBike, C::cicloCross};

// Riders
inline constexpr Rule bibsAreShared{T::teamRelay, T::resistencia, T::skySpeed};
inline constexpr Rule isTeamOfThree{T::skySpeed}; ///< where bibs are shared: three riders, else four
inline constexpr Rule isRelay{T::teamRelay, T::skySpeed}; ///< one leg a lap, the leg's letter in `copa`
inline constexpr Rule repeatedBibsOffered{T::contrarrellotgeEquips};
inline constexpr Rule classifiedInTheTiming{{T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups}, {C::descens}}; ///< not from the rider list
inline constexpr Rule bibsAreNotChecked{C::pista};
inline constexpr Rule bibsAreNotCheckedOnLeaving{C::escoles, C::pista};
inline constexpr Rule withUciRegistration{C::mountainBike, C::cicloCross};

// Finish
inline constexpr Rule finishesWithoutTimes{T::eliminacio};
inline constexpr Rule startsApart{{T::contrarrellotgeIndividual, T::contrarrellotgeEquips, T::gynkama, T::contrarrellotgeGrups}, {C::descens}}; ///< whoever arrives first need not be the fastest
inline constexpr Rule asksForThousandths{T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups};
inline constexpr Rule withoutTimeLimit{{T::sprintsPerPunts, T::sprintsPerTemps}, {C::escoles, C::mountainBike, C::kidsCup, C::cicloCross, C::atletisme}};
inline constexpr Rule withoutBonuses{T::contrarrellotgeIndividual, T::contrarrellotgeEquips};
inline constexpr Rule withSprintsEntry{T::sprintsPerPunts, T::sprintsPerTemps};
inline constexpr Rule withoutScreens{{T::sprintsPerPunts, T::sprintsPerTemps}, {C::escoles, C::kidsCup}};

// Ranking
inline constexpr Rule byPoints{T::sprintsPerPunts};
inline constexpr Rule sprintsTakeSecondsOff{T::sprintsPerTemps};
inline constexpr Rule tiedByPointsAndLaps{T::sprintsPerPunts, T::sprintsPerTemps};
inline constexpr Rule tiedByTotalTime{{T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups}, {C::descens}};
inline constexpr Rule neverTied{T::eliminacio};
inline constexpr Rule rankedByTimeAtMeetings{T::linea, T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups}; ///< whatever order the event has
inline constexpr Rule lastToArriveWins{T::eliminacio};
inline constexpr Rule rankedWithoutLaps{C::atletisme};
inline constexpr Rule alwaysRankedByLaps{T::skySpeed};
inline constexpr Rule teamsAreNotRanked{T::contrarrellotgeEquips, T::teamRelay, T::skySpeed}; ///< from the results of their riders
inline constexpr Rule onlyGeneralClassification{T::teamRelay, T::skySpeed};
inline constexpr Rule withoutCategoryClassification{T::eliminacio, T::teamRelay, T::skySpeed};
inline constexpr Rule lappedKeepTheirGap{C::atletisme};
inline constexpr Rule lappedTimeIsNotStretched{C::mountainBike, C::kidsCup, C::atletisme}; ///< to the full distance
inline constexpr Rule storedTotalsAreKept{C::descens};
inline constexpr Rule onlyAllowances{C::escoles, C::kidsCup}; ///< no prizes for places
inline constexpr Rule withCup{C::mountainBike, C::cicloCross}; ///< the categories of the regional cup are ranked apart
inline constexpr Rule wholeCategoriesInTheListOfTheDay{C::mountainBike, C::cicloCross}; ///< others: the first four

// Reports
inline constexpr Rule timesWithFraction{T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups};
inline constexpr Rule withoutUciTitles{T::sprintsPerPunts, T::teamRelay, T::skySpeed}; ///< over the columns
inline constexpr Rule oneRowForATeam{T::teamRelay, T::skySpeed};
inline constexpr Rule isDownhill{C::descens};
inline constexpr Rule isMountainRun{C::atletisme};
inline constexpr Rule widestTwoColumnReport{C::mountainBike};
inline constexpr Rule withoutRiderCount{C::mountainBike, C::cicloCross};
inline constexpr Rule withoutTeamReport{C::escoles, C::kidsCup, C::descens};
inline constexpr Rule withTeamBreakdown{C::mountainBike}; ///< which riders count for each team
inline constexpr Rule withoutDirectorInPrizes{C::mountainBike, C::kidsCup, C::cicloCross};
inline constexpr Rule headingsCarryTheRaceNumber{C::escoles, C::kidsCup};
inline constexpr Rule withoutResultColumns{T::eliminacio}; ///< the places say it all
inline constexpr Rule withoutFederationSheet{T::sprintsPerPunts, T::sprintsPerTemps, T::eliminacio};
inline constexpr Rule withoutPrintedBonuses{T::contrarrellotgeEquips};
inline constexpr Rule reportsJoined{C::mountainBike, C::kidsCup, C::cicloCross, C::atletisme}; ///< of all races of an event
inline constexpr Rule reportsJoinedOnCircuit{C::escoles};
inline constexpr Rule summaryOfEachRace{C::mountainBike}; ///< others have one for the event
// clang-format on
}

}
