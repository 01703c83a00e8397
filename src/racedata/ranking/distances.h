#pragma once
#include "common/race/race_kind.h"
#include "common/race/registre_cursa.h"
#include "common/values/category_set.h"
#include "common/values/times.h"
#include "racedata/rider.h"

#include <tuple>

namespace racedata {

/// The time of a rider who has arrived.
struct RiddenTime {
    int group; ///< as `Distances` tells it
    int lapsLost;
    common::RaceTime time;
};

/// The races of an event in which this is equal can be ranked as one: they were ridden over the same distance against
/// the clock. The longest distance is the greatest; `isTimed`: somebody in it has a time.
using RankedDistance = std::tuple<double, int, int>;
RankedDistance rankedDistance(const common::RegistreCursa& record, common::RaceKind kind, int number, bool isTimed);

/// Who rides how far in a race, by its record.
class Distances {
public:
    Distances() = default;
    Distances(const common::RegistreCursa& record, common::RaceKind kind);

    /// In which group this rider rides, or would ride; 1 when all ride together.
    int groupOf(const Rider& rider) const;
    /// A group without laps of its own rides those of the race.
    int lapsOf(int group) const;

    enum class Times {
        ridden,
        totals, ///< which a road race has stretched already
    };
    /// A lapped rider's time is stretched to the whole distance, so that it can be added up, and stays behind those who
    /// have lost fewer laps.
    std::vector<common::RaceTime> overWholeDistance(const std::vector<RiddenTime>& ridden, Times times) const;

private:
    std::vector<common::CategorySet> groups_; ///< none when all ride together
    bool byNumber_ = false; ///< the race in which somebody was entered tells his group
    std::vector<double> laps_ = {0}; ///< by group
    bool countsLaps_ = false;
    bool stretchesTotals_ = false; ///< as they are the times of the last passes
};

}
