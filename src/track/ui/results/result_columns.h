#pragma once
#include "platform/ui/grids/grid.h"
#include "racedata/track/event_kinds.h"
#include "track/meeting/groups.h"

namespace track {

std::vector<platform::Column<racedata::Entrant>> arrivalColumns(
    const racedata::Discipline& discipline, const Group& group);
std::vector<platform::Column<racedata::Entrant>> classificationColumns(
    const racedata::Discipline& discipline, const Group& group);
std::vector<platform::Column<Standing>> generalColumns(const Tally& tally);

}
