#pragma once
#include "common/race/race.h"
#include "racedata/track/track_events.h"

namespace riders {

/// An event of a track meeting, as it concerns one rider.
struct RiderEvent {
    racedata::TrackEvent event;
    std::optional<bool> isEntered; ///< nothing when the event cannot be read
};

std::vector<RiderEvent> carregaProvesCorredor(const common::Race& race, const QString& DNI);

/// Enters and removes the rider as wanted, in all events or in none; one that could not be read is left alone. Answers
/// a remark for each event in which his bib was taken, so that he got another one, or where his places are nobody's
/// now.
QStringList gravaProvesCorredor(
    common::Race& race, const QString& DNI, int dorsal, const std::vector<RiderEvent>& wanted);

}
