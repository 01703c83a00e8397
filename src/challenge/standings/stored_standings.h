#pragma once
#include "challenge/standings/standings.h"
#include "common/series/series.h"

/// The standings in the series' database and record. There a row holds its results race by race as texts with a slot
/// of fixed width for each race; nobody else knows them.
namespace challenge {

/// As last computed; without races when they never were. What the kind of series does not count reads as 0, and so do
/// the points by lap group of single races.
Standings readStandings(const common::Series& series);

/// Their races alone. `record`: that of the series.
std::vector<CountedRace> countedRaces(const common::Series& series, const common::RegistreChallenge& record);

/// Replaces all riders and teams, but for the riders with these ids.
void storeStandings(platform::Transaction& transaction, const Standings& standings, const QList<int>& kept = {});

/// Who was entered into the master of a challenge and has ridden none of its races. That of a stage race is filled from
/// the lists of its stages, and keeps nobody who has left them.
QList<int> ridersToCome(const common::Series& series, const Standings& standings);

/// Whether the lists of the series are still those for which its standings were stored.
bool areStoredForListsOfToday(const common::Series& series, const common::RegistreChallenge& settings);
/// Of the standings that are being stored.
void noteLists(
    platform::Transaction& transaction, const common::Series& series, const common::RegistreChallenge& settings);

/// Writes distances, winners' times and numbers of riders into the record.
void noteRaces(common::RegistreChallenge& record, const std::vector<CountedRace>& races);

}
