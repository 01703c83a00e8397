#pragma once
#include "challenge/lists/team_lists.h"
#include "challenge/paper/standings_paper.h"

/// One team race by race.
namespace challenge {

/// Whether each race leaves in the series' folder who scored for whom. Where the first riders of a team count, only the
/// team's own results are known.
bool keepsScorers(const common::RegistreCursa& race);

/// Its points or its time in each race.
QStringList escriuDadesPersonalsEquip(const StandingsPaper& paper, const TeamStanding& team);

/// Who scored for whom in the races of a series.
struct TeamScorers {
    std::vector<QStringList> races; ///< the race's title, and a line for each rider; nothing for a race without teams
    int minimum = 0; ///< of riders, without whom a team's points in a race do not count

    /// `groupsFile` holds the rules of the team classifications.
    static TeamScorers read(const QString& seriesFolder, int races, TeamTable table, const QString& groupsFile);
};

/// The riders of one club in each race, with their sums. `heading` names the team.
QStringList estadisticaEquip(
    const TeamScorers& scorers, const QString& club, const QString& heading, const StandingsPaper& paper);

}
