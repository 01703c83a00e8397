#pragma once
#include "challenge/paper/standings_paper.h"

namespace challenge {

/// One rider race by race, with his totals and what breaks his ties. `strand` is that of the list in which he has this
/// place.
QStringList escriuDadesPersonals(const StandingsPaper& paper, const Placed<RiderStanding>& rider, Strand strand);

}
