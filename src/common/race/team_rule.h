#pragma once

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

/// Whose teams are listed with their times; the others with places or points.
constexpr bool listsTimes(TeamRule rule)
{
    return rule == TeamRule::timesOfThree || rule == TeamRule::timesOfThreeOrTwo || rule == TeamRule::timesOfTwo
        || rule == TeamRule::groupsByTime;
}

}
