#pragma once
#include "common/race/race.h"
#include "racedata/track/event_kinds.h"

namespace racedata {

/// How points races, or Madisons, are decided. Each of the two has one setting in a meeting. The next meeting begins
/// with what was chosen last, and a meeting that has results keeps what they were ranked by.
struct PointsRules {
    enum class Laps {
        comeFirst = 1, ///< before any points
        areWorthPoints = 2,
    };
    enum class TieBreak { lastSprint = 1, firstPlaces = 2, firstAndSecondPlaces = 3 };
    static constexpr int pointsOfLap = 20;

    Laps codiVoltes = Laps::areWorthPoints;
    TieBreak codiDesempat = TieBreak::lastSprint;

    /// What puts one rider before another; who is level in all of it shares his place.
    std::vector<Criterion> order() const;
    /// What so many lost laps make of somebody's points.
    int pointsOfLaps(int lost) const { return codiVoltes == Laps::areWorthPoints ? -pointsOfLap * lost : 0; }
    template <class Rider>
    int pointsOfLapsOf(const Rider& rider) const
    {
        return pointsOfLaps(rider.voltesP - rider.voltesG);
    }

    /// Those of the event with this key. In an event of another kind laps are worth no points.
    static PointsRules llegirDesempats(const common::Race& meeting, const QString& event);
    /// Nothing is stored for an event of another kind.
    void write(platform::Transaction& transaction, const common::Race& meeting, const QString& event) const;
    /// For this meeting only, unless it has its own.
    void keepIn(const common::Race& meeting, const QString& event) const;
    bool operator==(const PointsRules&) const = default;
};

}
