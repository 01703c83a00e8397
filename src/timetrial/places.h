#pragma once
#include "racedata/event_race.h"
#include "racedata/ranking/ranking.h"
#include "racedata/timing/starter.h"
#include "setup/categories/category_selection.h"

/// Ranks starters by time. Equal times share a place, the lower bib first.
namespace timetrial {

/// Who is ranked, and by which time.
struct RankedBy {
    racedata::TimingPoint at = {};
    bool total = false; ///< the time that counts, in place of that at the point
    bool withBonuses = false; ///< and penalties
    racedata::EventRace race = {}; ///< whose starters
    bool withoutWithdrawn = false;
    std::optional<common::CategorySet> categories = {}; ///< of that race
};

bool ridesIn(const racedata::EventRace& race, const racedata::Starter& starter);

struct Place {
    size_t row = 0; ///< among the starters
    common::RaceTime time;
    int race = 0; ///< in which he has this place; 0 in an event of one race
    common::RaceTime first = {}; ///< the best time among those who are ranked with him
    int place = 0;
    bool tied = false;
    double points = 0; ///< the place by which points are given
    int inCategory = 0; ///< place in the last of the category sets that holds him
};

/// From the winner down; who lacks the time is not among them.
std::vector<Place> rank(const racedata::Starters& starters, const RankedBy& by, const setup::CategorySelection& sets,
    racedata::TiedPoints points);

/// Writes the places of these rankings into the starters; all others lose theirs.
void posaLlocs(racedata::Starters& starters, const std::vector<Place>& places);

}
