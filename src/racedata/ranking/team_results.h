#pragma once
#include "racedata/ranking/ranking.h"
#include "racedata/team.h"

/// Teams of a race and what their riders bring them. A team is a club.
namespace racedata {

/// Clubs for riders without a team are none.
bool hasTeam(const Rider& rider);
/// Neither a word for riders who have none nor a dash.
bool isTeam(const QString& club);

/// One row for each club of these riders, with their number and its sponsor, in the order of their names. What `before`
/// knew of a club, such as its number and its director, stays.
std::vector<Team> equipsDe(
    const std::vector<Rider>& riders, const std::function<bool(const Rider&)>& counts, const std::vector<Team>& before);

/// Each team's first `counting` riders, in the order given: their time (whole seconds), the
/// sum of their places, how many there are, and the place of the best.
void sumaResultatsEquips(std::vector<Team>& teams, const std::vector<Rider>& riders, int counting);

/// Orders the teams and gives places; teams equal in all that they are ordered by share one.
void classificaEquips(std::vector<Team>& teams, const common::Ordering& order, int Team::*place = &Team::clasificacio);

}
