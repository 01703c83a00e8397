#pragma once
#include "road/imports/finish_import.h"

/// The riders whom the 80 % rule has taken out of the race. They are classified at the end, without a time.
namespace road {

struct PulledOut {
    int dorsal = 0;
    int laps = 0; ///< behind the leader

    bool operator==(const PulledOut&) const = default;
};

/// Those among `riders`: the races of an event share the list. Empty without a file.
std::vector<PulledOut> carregaDorsals80(const common::Race& race, const racedata::Arrivals& riders);
/// In place of those among `riders`; the others stay.
void desaDorsals80(const common::Race& race, const racedata::Arrivals& riders, const std::vector<PulledOut>& pulledOut);

/// Those who stand there already, without a time and with these laps, are left as they are.
riders::ImportReport enterDorsals80(
    ArrivalBook& book, const std::vector<PulledOut>& pulledOut, const std::function<bool(int riders)>& entersAgain);

}
