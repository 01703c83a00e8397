#pragma once
#include "racedata/rider.h"
#include "racedata/team.h"
#include "setup/ties/team_groups.h"

/// Team classifications by groups of categories: of each group the first riders of a team score.
namespace results {

/// A race can rank its teams twice, each time by other groups.
enum class TeamRanking { first, second };

/// Where the table of teams keeps one of the two.
struct TeamColumns {
    int racedata::Team::*clasificacio;
    double racedata::Team::*puntsChallenge;
    double racedata::Team::*puntometro;
    int racedata::Team::*primerClas;
    int racedata::Team::*numeroClas;
    QString racedata::Team::*temps;
    int racedata::Team::*centesimes;
};
const TeamColumns& columnsOf(TeamRanking ranking);

struct TeamScore {
    struct Scorer {
        racedata::Rider rider;
        int place = 0;
        double points = 0;
    };
    racedata::Team team;
    std::vector<Scorer> scorers;
    bool ranked = false; ///< enough riders entered and scored
    bool unlisted = false; ///< by points in one single group, where the team hasn't even enough riders
};

/// What decides about the score beside the groups.
struct ScoreRules {
    const setup::TeamGroups::Classification& groups;
    TeamRanking ranking = TeamRanking::first;
    bool perPuntometre = false; ///< places are added up, the least wins
};

/// Scores of the teams, in their order. `riders` are those who can score, the best first.
std::vector<TeamScore> calculaClassificacioEquips(
    const std::vector<racedata::Team>& teams, const std::vector<racedata::Rider>& riders, const ScoreRules& rules);
std::vector<TeamScore> calculaClassificacioEquipsTemps(
    const std::vector<racedata::Team>& teams, const std::vector<racedata::Rider>& riders, const ScoreRules& rules);

/// Where the series finds who scored, in its folder, by the race's number in it.
QString scorersFile(int race, TeamRanking ranking);

}
