#pragma once
#include "racedata/masters/merging.h"

/// Riders of a race go into a master, to be found there at the next race.
namespace racedata {

/// Which bibs riders keep in the master.
enum class DorsalsDelMaster {
    cap, ///< all get 0
    marcats, ///< those of the riders marked "*"
    tots,
};

/// Adds those whom the master does not know. The others are not changed, but for the identity number of who came in
/// without one. All or, when `reached` stops it, none.
Merged passaInscripcioAMaster(const platform::Database& race, const QString& masters, const QString& table,
    DorsalsDelMaster bibs, const platform::Reached& reached = {});

}
