#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"

#include <optional>
#include <vector>

namespace setup {

/// The races of a schools meeting or a children's cup: one folder, up to eight races, each with
/// its categories, its course and its kind.
struct SchoolRace {
    common::RaceType tipus = common::RaceType::none;
    common::CategorySet categories;
    double voltes = 0;
    double kmVolta = 0;
    double km = 0; ///< as stored; laps times their length once one of them has changed

    bool operator==(const SchoolRace&) const = default;
};

struct SchoolsEvent {
    static constexpr int most = 8;
    std::vector<SchoolRace> curses;

    /// At least one race.
    static SchoolsEvent read(const common::Race& race);
    /// Gives what the operator should look at.
    QString store(common::Race& race) const;

    /// Of several races each has categories, and none has those of another: riders have one result.
    QString fault() const;

    bool operator==(const SchoolsEvent&) const = default;
};

/// The kinds that such a race can have, in the order in which they are offered.
inline constexpr std::array schoolRaceTypes = {common::RaceType::gynkama, common::RaceType::linea,
    common::RaceType::sprintsPerPunts, common::RaceType::contrarrellotgeIndividual};

}
