#pragma once
#include "road/arrivals/arrival_book.h"

/// The laps that somebody has lost who comes in: what is proposed, and what a number keyed for them can mean.
namespace road {

inline constexpr int mostLaps = 99;
inline constexpr int fewLapsLost = 2; ///< by somebody in most races

/// What is proposed for whoever comes in. Where laps are typed, those of an arrival are void with it, as it may have
/// been a misread bib. Where they are counted, whoever is entered by hand has just ended one that was not read. Of a
/// dead chip none was.
int lapsBehind(const ArrivalBook& book, const racedata::Finisher& rider);

/// The race of the one with this bib has so many laps, a begun one too; where nobody has counted them, any number.
bool mayHaveRidden(const ArrivalBook& book, int laps, int dorsal);
/// Fewer than there are, as he comes in. Where nobody has counted them: any number, and none for who rides alone
/// against the clock.
bool mayHaveLost(const ArrivalBook& book, int laps, int dorsal);
/// No more than riders usually lose who still finish.
bool areLikelyLost(const ArrivalBook& book, int laps, int dorsal);

}
