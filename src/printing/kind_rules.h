#pragma once
#include "common/race/race_kind.h"

/// The rules of the kinds of race that only this room asks, one line a rule; `rules::` also finds the common ones.
namespace printing::rules {
using common::Rule;
using namespace common::rules;

// clang-format off
inline constexpr Rule onlyGeneralClassification{T::teamRelay, T::skySpeed};
inline constexpr Rule wholeCategoriesInTheListOfTheDay{C::mountainBike, C::cicloCross}; ///< others: the first four
inline constexpr Rule withoutUciTitles{T::sprintsPerPunts, T::teamRelay, T::skySpeed}; ///< over the columns
inline constexpr Rule widestTwoColumnReport{C::mountainBike};
inline constexpr Rule withoutRiderCount{C::mountainBike, C::cicloCross};
inline constexpr Rule withoutTeamReport{C::escoles, C::kidsCup, C::descens};
inline constexpr Rule withoutDirectorInPrizes{C::mountainBike, C::kidsCup, C::cicloCross};
inline constexpr Rule withoutResultColumns{T::eliminacio}; ///< the places say it all
inline constexpr Rule withoutFederationSheet{T::sprintsPerPunts, T::sprintsPerTemps, T::eliminacio};
inline constexpr Rule withoutPrintedBonuses{T::contrarrellotgeEquips};
inline constexpr Rule summaryOfEachRace{C::mountainBike}; ///< beside that of the event, which has the riders of race 1 and the categories of all
// clang-format on
}
