#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace setup::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule alwaysOnCircuit{{T::sprintsPerPunts, T::sprintsPerTemps, T::eliminacio}, {C::escoles, C::kidsCup, C::triatlo, C::duatlo}};
inline constexpr Rule longTimeLimitProposed{T::contrarrellotgeIndividual, T::gynkama, T::contrarrellotgeGrups}; ///< 33 %, else 10 %
inline constexpr Rule isOfAnotherSport{C::triatlo, C::duatlo, C::atletisme}; ///< than cycling: its races begin without a team classification
inline constexpr Rule canBePrologue{T::contrarrellotgeIndividual};
inline constexpr Rule withoutLapGroups{T::contrarrellotgeGrups}; ///< all the same
inline constexpr Rule runsWithoutLapGroups{T::contrarrellotgeIndividual}; ///< mountain runs only
inline constexpr Rule isTimeTrialOnly{C::descens};
inline constexpr Rule withoutIntermediatePasses{C::escoles, C::descens};
inline constexpr Rule teamsOnlyByPlaces{T::sprintsPerPunts, T::eliminacio}; ///< of the first riders
inline constexpr Rule teamsOnlyByTime{T::sprintsPerTemps}; ///< of the first riders
inline constexpr Rule teamsOnlyByCupPoints{C::escoles};
inline constexpr Rule withTeamCupPoints{C::escoles, C::mountainBike, C::kidsCup, C::cicloCross, C::atletisme};
inline constexpr Rule withoutTimeLimit{{T::sprintsPerPunts, T::sprintsPerTemps}, {C::escoles, C::mountainBike, C::kidsCup, C::cicloCross, C::atletisme, C::triatlo, C::duatlo}};
inline constexpr Rule onlyAllowances{C::escoles, C::kidsCup}; ///< no prizes for the places of riders
inline constexpr Rule lastToArriveWins{T::eliminacio};
inline constexpr Rule rankedWithoutLaps{C::atletisme};
inline constexpr Rule alwaysRankedByLaps{T::skySpeed};
// clang-format on
}
