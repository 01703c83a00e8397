#pragma once
#include "racedata/track/entrant.h"

namespace track {

using racedata::Entrant;
/// The riders of one event.
using Entrants = std::vector<Entrant>;

}
