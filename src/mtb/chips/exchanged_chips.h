#pragma once
#include "mtb/passes/pass_registration.h"

namespace mtb {

/// A read that was taken for one rider and is another's now, as where two had exchanged their chips.
struct ReadOfAnother {
    int before = 0; ///< bib
    Sighting now;
};

/// The passes of these reads go along, each with its place and time. Those that an official has deleted or given to
/// another bib stay as he has left them.
void giveToOthers(LapRace& race, const std::vector<ReadOfAnother>& reads);

}
