#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"

namespace riders {

/// One road race run as two.
struct RaceSplit {
    struct Part {
        common::CategorySet categories;
        double km = 0;
        double laps = 0;

        bool operator==(const Part&) const = default;
    };
    std::array<Part, 2> parts;
    bool halvesPrizes = false;
    bool sharesCourse = false; ///< both ride what the record says of the whole event

    /// These categories ride first, the race's others second. A Failure when one of the two would have none.
    static RaceSplit proposed(const common::Race& race, const common::CategorySet& first);
    void storeIn(common::RegistreCursa& record) const;

    bool operator==(const RaceSplit&) const = default;
};

}
