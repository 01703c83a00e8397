#pragma once
#include "racedata/event_race.h"
#include "riders/list/listed_rider.h"

namespace riders {

/// A part of the registration list that has a button of its own: the whole list, or a race of the event.
/// Without categories it holds no rider.
struct ListRace : racedata::EventRace {
    QString caption; ///< "T", "1", "C1"
    double km = 0;
    bool isGroup = false; ///< which the console of the laps times together with others

    /// "Cursa 2", "Grup 2"
    QString name(platform::Language language = platform::language()) const;

    /// The whole list also those of other categories, whom a filter shows.
    bool lists(const ListedRider& rider) const;
};

/// The whole list first; nothing else when it is not divided, as in a master, which has no event.
std::vector<ListRace> listRaces(const common::Race* event, const common::CategorySet& whole);

}
