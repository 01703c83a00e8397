#pragma once
#include "platform/tables/database.h"
#include "racedata/track/points_rules.h"

namespace racedata {

/// When the event is looked at. Until its classification is, whoever has no result still rides.
enum class TrackScreen { duringRace, classification };

/// What the screens show of a track meeting, in place of what their database held: the registration list in `master`,
/// the event with its riders' names in `masterCRI`, where a time and its thousandths stand apart. The meeting is only
/// read. In a points race everybody who rides has a place, as soon as anybody has a result; in an elimination who is
/// out has the place that he will keep.
void copiaResultatsPista(const platform::Database& meeting, const QString& event, platform::Transaction& screens,
    const PointsRules& rules = {}, TrackScreen when = TrackScreen::duringRace);

}
