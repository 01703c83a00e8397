#pragma once
#include "challenge/computation/computation.h"

namespace challenge {

/// Computes, and stores the standings together with their reports and the start orders of the next race: all are
/// replaced, or nothing.
std::optional<Computed> updateStandings(common::Series& series, const Computation& computation);

}
