#pragma once
#include "racedata/entries/registration.h"
#include "racedata/laps/group_starts.h"
#include "racedata/ranking/ranking.h"

namespace racedata {

/// How an event is divided into races and how these start, as far as the arrivals and start offsets of its riders go by
/// it. Values only, for any thread.
struct EventPlan {
    struct Race {
        EventRace riders;
        common::RaceKind kind;
    };
    std::vector<Race> races; ///< none where the event is one race, or where laps tell the order of arrival
    std::optional<Race> whole = {}; ///< where it is one race
    TiedPoints points = TiedPoints::firstPlace;
    bool startByCategory = false; ///< if not all at once
    EntryRules entries = {}; ///< they tell who rides in a relay team
    GroupStarts groupStarts = {}; ///< what a lap race has set up for the categories

    static EventPlan of(const common::Race& event);
};

}
