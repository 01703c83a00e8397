#pragma once
#include "common/office/installation.h"

namespace racedata {

/// How points races, or Madisons, are decided. Each of the two has one setting for all meetings of the installation.
struct PointsRules {
    enum class Laps {
        comeFirst = 1, ///< before any points
        areWorthPoints = 2,
    };
    enum class TieBreak { lastSprint = 1, firstPlaces = 2, firstAndSecondPlaces = 3 };
    static constexpr int pointsOfLap = 20;

    Laps codiVoltes = Laps::areWorthPoints;
    TieBreak codiDesempat = TieBreak::lastSprint;

    /// Those of the event with this key; the defaults for an event of another kind.
    static PointsRules llegirDesempats(const common::Folders& folders, const QString& event);
    /// Nothing is stored for an event of another kind.
    void write(const common::Folders& folders, const QString& event) const;
    bool operator==(const PointsRules&) const = default;
};

}
