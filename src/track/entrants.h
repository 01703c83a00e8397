#pragma once
#include "common/values/names.h"
#include "racedata/track/entrant.h"

namespace track {

using racedata::Entrant;
/// The riders of one event.
using Entrants = std::vector<Entrant>;

/// As windows name him, or the pair of a Madison.
inline QString nameOf(const Entrant& rider)
{
    return rider.noms.isEmpty() ? common::fullName(rider) : rider.noms;
}

}
