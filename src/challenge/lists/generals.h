#pragma once
#include "challenge/lists/list_entries.h"
#include "common/race/race_kind.h"

/// The general of a series is one list, unless its races are divided: lap groups and courses have a general each, with
/// places of its own.
namespace challenge {

struct RaceOfSeries {
    common::RegistreCursa record = {};
    common::RaceKind kind = {};
};

/// The race whose groups or courses the general has.
struct DividedRace {
    size_t place = 0; ///< among the races of the series
    common::RegistreCursa record = {}; ///< of lap groups only the categories, also those of earlier races
    common::RaceKind kind = {};
};

/// It is the latest with several courses, or with several groups where points are given by these alone. A time trial
/// has none, and in a final all may ride together. A course may be left out once: of races with courses it is the
/// latest with most. Where no race is divided so it is the last one.
DividedRace dividedRace(const std::vector<RaceOfSeries>& races, const Standings& standings);

/// That of the categories of one of its races, or of one of its courses.
ListEntry generalOfRace(const common::RegistreChallenge& settings, const DividedRace& divided, int race);

/// Where points are given by lap groups alone, those of two groups say nothing of each other, and each group of the
/// divided race has its own general. Behind them come the categories that only other races had. Generals without riders
/// are left out, so that the first one has winners. None in any other series.
std::vector<ListEntry> generalsOfLapGroups(const Standings& standings, const DividedRace& divided);

/// All that together make the general of a series: those of its lap groups, or of its courses. Prizes are for the
/// first.
std::vector<ListEntry> generalsOf(const Standings& standings, const DividedRace& divided);

}
