#pragma once
#include "challenge/standings_desk.h"
#include "platform/ui/grids/grid.h"

/// Which columns the standings window shows of riders and teams.
namespace challenge {

using RiderGridColumns = std::vector<platform::Column<Placed<RiderStanding>>>;

/// What the list on show is ranked by.
RiderGridColumns columnes(const StandingsPaper& paper, const StandingsView& view);
/// The prizes of the classifications that the series has.
RiderGridColumns columnesPremi(const StandingsPaper& paper);
std::vector<platform::Column<Placed<TeamStanding>>> columnes2(const common::RegistreChallenge& settings);

}
