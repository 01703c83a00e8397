#pragma once
#include "road/arrivals/arrival_book.h"

/// The laps that somebody has lost who comes in.
namespace road {

/// What is proposed for whoever comes in. Where laps are typed, those of an arrival are void with it, as it may have
/// been a misread bib. Where they are counted, whoever is entered by hand has just ended one that was not read. Of a
/// dead chip none was.
int lapsBehind(const ArrivalBook& book, const racedata::Finisher& rider);

/// As many as riders lose who still finish.
bool mayHaveLost(const ArrivalBook& book, int laps, int dorsal);

}
