#pragma once
#include "screens/display/shown_race.h"

/// The classifications of the display screen. Each is ranked for itself and in memory; the copied tables are only read.
namespace screens {

using Riders = std::vector<racedata::Rider>;

/// A race, or one category group of it.
struct ShownGroup {
    QString title;
    common::CategorySet categories;
    Riders race;
    Riders general; ///< empty for a race that is shown alone
};

struct RankedLists {
    std::vector<ShownGroup> races; ///< one without a title, or those of an event that is split into several
    std::vector<ShownGroup> groups; ///< those that have riders
    Riders leaders; ///< of the groups that have one already; the group's title stands in `categoria`
    bool hasGeneral = false;

    static RankedLists of(const ShownRace& race);
};

}
