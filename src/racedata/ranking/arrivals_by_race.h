#pragma once
#include "common/race/race.h"

#include <QHash>

namespace racedata {

/// Each race of an event numbers its own arrivals. Notes who has arrived in which of them before the riders change, so
/// that whoever rides in another race afterwards gets a place there, by his time. The race that he has left keeps his
/// number free until its finish is opened again: he may have been moved by mistake.
class ArrivalsByRace {
public:
    ArrivalsByRace(platform::Transaction& riders, const common::Race& event);

    /// After the change, before its commit. Says whose order among riders with the same time nobody has seen.
    QString follow();

private:
    /// By id; 0 for whoever rides in no race.
    QHash<int, int> racesOfArrived() const;
    /// Gives places to those who have come into this race. The bibs whose order is a guess.
    QStringList arrange(int race);

    platform::Transaction& riders_;
    const common::Race& event_;
    QHash<int, int> before_;
};

}
