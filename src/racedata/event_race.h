#pragma once
#include "common/category_set.h"
#include "common/race.h"

#include <optional>

namespace racedata {

/// One race of an event, or the event as a whole. All riders stand in one registration list;
/// a race is told by its categories, and by `numCursa` only where categories ride in several races.
struct EventRace {
    int number = 0; ///< 1 to 9; 0 the whole event
    common::CategorySet categories; ///< empty: all of them
    std::optional<int> numCursa;

    static EventRace of(const common::Race& event, int number);

    /// For the WHERE of a statement on the registration list.
    QString condition() const;
};

/// How many races can be chosen beside the whole event; 0 when it is one race.
int racesOf(const common::RegistreCursa& record, common::RaceKind kind);

/// In schools and kids' events each race has a type of its own (the title of its group). The
/// race in work lends it to the record, with the order of the riders that goes with it.
void posaTipusCursa(common::RegistreCursa& record, const common::Installation& installation, int number);

}
