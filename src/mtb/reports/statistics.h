#pragma once
#include "mtb/race/lap_race.h"

/// What the console tells at once about one rider, and about the race.
namespace mtb {

/// Who he is, each of his laps, and his places; nothing for a bib that nobody carries.
QStringList mostraEstadistiquesCorredor(const LapRace& race, int dorsal);
/// The laps of the leader, and when the race will end if he keeps the pace of his last one.
QStringList raceStatistics(const LapRace& race);

}
