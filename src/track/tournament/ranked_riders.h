#pragma once
#include "common/race/race.h"
#include "track/entrants.h"

#include <functional>

namespace track {

/// Changes the riders of a tournament's event, ranks those who take part, and stores that. Gives these in the order of
/// the classification: of a sprint only those who have a 200 m result.
///
/// Who has withdrawn is changed too: he gets every round's mark, so that an old win does not pass for one of the last
/// round should he come back.
Entrants rankRiders(
    common::Race& race, const QString& event, const std::function<void(racedata::Entrant&)>& change = {});

}
