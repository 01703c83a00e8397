#pragma once
#include "common/race/race_kind.h"

namespace common {

/// How a race ranks its teams, by the number that its record keeps as `modeEquips`; 0 while nobody has chosen.
enum class TeamRule {
    timesOfThree = 1, ///< of the first three riders of each team
    timesOfThreeOrTwo,
    timesOfTwo,
    placesOfThree,
    placesOfThreeOrTwo,
    placesOfTwo,
    groupsByPoints, ///< riders score in groups of categories
    groupsByTime,
    menAndWomen,
    schoolsCup,
    marathonCup,
};

/// By the results of each team's first riders, whatever their categories.
constexpr bool countsFirstRiders(TeamRule rule)
{
    return rule < TeamRule::groupsByPoints;
}

/// By groups of categories that the operator chooses for the race.
constexpr bool isByGroups(TeamRule rule)
{
    return rule == TeamRule::groupsByPoints || rule == TeamRule::groupsByTime;
}

/// Whose riders score in the groups of categories of `clasEquips.txt`.
constexpr bool takesGroups(TeamRule rule)
{
    return isByGroups(rule) || rule == TeamRule::menAndWomen || rule == TeamRule::marathonCup;
}

/// Whose teams are listed with their times; the others with places or points. A team that is timed as a whole has one
/// in any case.
constexpr bool listsTimes(TeamRule rule, RaceKind kind)
{
    return (countsFirstRiders(rule) && rules::isTeamTimeTrial.holdsFor(kind)) || rule == TeamRule::timesOfThree
        || rule == TeamRule::timesOfThreeOrTwo || rule == TeamRule::timesOfTwo || rule == TeamRule::groupsByTime;
}

}
