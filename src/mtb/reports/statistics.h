#pragma once
#include "mtb/race/lap_race.h"

/// What the console tells at once about one rider, and about the race.
namespace mtb {

/// Who he is, each of his laps, and his places.
QStringList mostraEstadistiquesCorredor(const LapRace& race, const Rider& rider);
/// The laps of the leader, and when the race will end if he keeps the pace of his last one.
QStringList raceStatistics(const LapRace& race);

}
