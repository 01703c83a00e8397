#pragma once
#include "common/race/race.h"
#include "racedata/ranking/classification.h"
#include "setup/ties/tie_breaks.h"

/// An event is one race or up to nine that are ridden together and classified apart.
namespace results {

struct RaceOfTheDay {
    int number = 0; ///< 0 when the event is one race
    common::RegistreCursa record; ///< with the type and the order that hold for this race
    common::RaceKind kind;
    setup::Occasion occasion; ///< the same with all that decides about settings
    common::Ordering order; ///< of its general classification
    racedata::Entrants field; ///< who rides in it
};

/// In their order.
std::vector<RaceOfTheDay> racesOfTheDay(const common::Race& event);

/// Who is ahead of whom, and who shares a place.
racedata::RankingRules rankingOf(const RaceOfTheDay& race, const common::PrintTitles& titles);

/// Some categories of a race ranked among themselves, for the screen: nothing is stored.
/// `marked` is 1 to 4 to take only the riders marked in `clas1` to `clas4`. Throws a Failure
/// for no categories.
std::vector<racedata::Rider> classificaConjunt(const platform::Database& database, const RaceOfTheDay& race,
    const common::PrintTitles& titles, const common::CategorySet& categories, int marked = 0);

}
