#pragma once
#include <cstdint>
#include <initializer_list>

/// What kind of race it is, and the rules that hang on it. Race types and race categories
/// are told by their position in "tipos Carrera.dat" and "Categoria Carrera.dat"; stored
/// races hold the words, so the words never change.
namespace common {

enum class RaceType {
    none, ///< an unknown word, or not chosen yet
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
    template <class Position>
    static constexpr std::uint32_t bit(Position position)
    {
        return std::uint32_t(1) << int(position);
    }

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
    std::uint32_t types_ = 0;
    std::uint32_t categories_ = 0;
};

/// One line a rule. A window or report that treats a kind of race apart asks here, or, where no other room
/// asks the same, in the `kind_rules.h` of its room.
namespace rules {
using T = RaceType;
using C = RaceCategory;

// clang-format off

// Setting up
inline constexpr Rule withoutDistance{T::eliminacio}; ///< laps and kilometres stay 0
inline constexpr Rule withLapGroups{C::mountainBike, C::cicloCross, C::atletisme}; ///< laps and distance by category group
inline constexpr Rule lapsAreLegs{C::triatlo, C::duatlo}; ///< the record has their lengths where other events have those of their races
inline constexpr Rule withTwoLegs{C::duatlo}; ///< a triathlon has three

// Schools and kids' cup: several races in one event, each with its categories and its type
inline constexpr Rule racesHaveOwnTypes{C::escoles, C::kidsCup};

// Riders
inline constexpr Rule bibsAreShared{T::teamRelay, T::resistencia, T::skySpeed};
inline constexpr Rule isTeamOfThree{T::skySpeed}; ///< other teams that share a bib have four riders
inline constexpr Rule isRelay{T::teamRelay, T::skySpeed}; ///< one leg a lap, the leg's letter in `copa`
inline constexpr Rule bibsAreNotChecked{C::pista};
inline constexpr Rule bibsReturnInOtherRaces{C::escoles}; ///< of the same event
inline constexpr Rule mayRepeatBibs{T::contrarrellotgeEquips}; ///< if the operator allows it

// Start and timing
inline constexpr Rule isTeamTimeTrial{T::contrarrellotgeEquips};
inline constexpr Rule startsApart{{T::contrarrellotgeIndividual, T::contrarrellotgeEquips, T::gynkama, T::contrarrellotgeGrups}, {C::descens}}; ///< one after another, with the timing of time trials: the first to arrive need not be the fastest
inline constexpr Rule startsInGroups{T::contrarrellotgeGrups};
inline constexpr Rule timedInThousandths{T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups};
inline constexpr Rule withoutTiming{C::escoles}; ///< neither of laps nor of time trials

// Finish
inline constexpr Rule withSprintsEntry{T::sprintsPerPunts, T::sprintsPerTemps};

// Ranking
inline constexpr Rule byPoints{T::sprintsPerPunts};
inline constexpr Rule sprintsTakeSecondsOff{T::sprintsPerTemps};
inline constexpr Rule tiedByPointsAndLaps{T::sprintsPerPunts, T::sprintsPerTemps};
inline constexpr Rule neverTied{T::eliminacio};
inline constexpr Rule storedTotalsAreKept{C::descens};
inline constexpr Rule heatsReplaceTimes{T::contrarrellotgeGrups}; ///< for the first eight
inline constexpr Rule withCup{C::mountainBike, C::cicloCross}; ///< the categories of the regional cup are ranked apart

// Reports
inline constexpr Rule oneRowForATeam{T::teamRelay, T::skySpeed};
inline constexpr Rule withTimesInTwoColumns{C::mountainBike, C::cicloCross}; ///< others print gaps there
inline constexpr Rule isDownhill{C::descens};
inline constexpr Rule isMountainRun{C::atletisme};
// clang-format on
}

/// A team that shares a bib has so many riders at most, and a relay so many legs.
constexpr int ridersPerBib(const RaceKind& kind)
{
    if (!rules::bibsAreShared.holdsFor(kind))
        return 1;
    return rules::isTeamOfThree.holdsFor(kind) ? 3 : 4;
}

}
