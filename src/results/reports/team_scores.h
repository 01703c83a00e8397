#pragma once
#include "common/office/print_titles.h"
#include "common/race/registre_cursa.h"
#include "common/values/times.h"
#include "racedata/rider.h"
#include "racedata/team.h"
#include "setup/scales/scale.h"
#include "setup/ties/team_groups.h"

/// Team classifications by groups of categories: of each group the first riders of a team
/// score. They say who brought what, in a report and in a file that the series reads.
namespace results {

/// A race can rank its teams twice, each time by other groups.
enum class TeamRanking { first, second };

/// The columns of one of the two.
struct TeamColumns {
    int racedata::Team::*clasificacio;
    double racedata::Team::*puntsChallenge;
    double racedata::Team::*puntometro;
    int racedata::Team::*primerClas;
    int racedata::Team::*numeroClas;
    QString racedata::Team::*temps;
    int racedata::Team::*centesimes;
};
extern const TeamColumns firstTeamColumns;
extern const TeamColumns secondTeamColumns;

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
    const TeamColumns& columns;
    TeamRanking ranking = TeamRanking::first;
    bool perPuntometre = false; ///< places are added up, the least wins
};

/// Scores of the teams, in their order. `riders` are those who can score, the best first.
std::vector<TeamScore> calculaClassificacioEquips(
    const std::vector<racedata::Team>& teams, const std::vector<racedata::Rider>& riders, const ScoreRules& rules);
std::vector<TeamScore> calculaClassificacioEquipsTemps(
    const std::vector<racedata::Team>& teams, const std::vector<racedata::Rider>& riders, const ScoreRules& rules);

/// Who scored for whom: the lines to print, and those that the series reads.
struct ScoreLines {
    QStringList report;
    QStringList series; ///< `Vidal,Oriol,ELITE,40000001,C.C. Vallverd,Taller,"25,0"`
};
/// Where they stand in the series' folder, by the race's number in it.
QString scorersFile(int race, TeamRanking ranking);
ScoreLines pointsLines(const std::vector<TeamScore>& scores, const ScoreRules& rules,
    const common::RegistreCursa& record, const common::PrintTitles& titles, platform::Language language);
ScoreLines timesLines(const std::vector<TeamScore>& scores, const ScoreRules& rules,
    const common::RegistreCursa& record, const common::PrintTitles& titles, platform::Language language);

/// Schools: each group of categories is ranked by itself, and its first riders bring the points
/// of their places to their teams.
struct SchoolGroup {
    common::CategorySet categories;
    std::vector<racedata::Rider> riders; ///< with their places in the group, the best first
};
struct SchoolScores {
    std::vector<racedata::Team> teams;
    ScoreLines lines;
};
SchoolScores calculaClassificacioEquipsCategories(std::vector<racedata::Team> teams,
    const std::vector<SchoolGroup>& groups, const setup::Scale& scale, const common::RegistreCursa& record);

/// A rider of a school with his points and those of the team up to him.
QString schoolLine(const racedata::Rider& rider, double points, double ofTeam);
/// `value` is what he brought: points or a time.
QString seriesLine(const racedata::Rider& rider, const QString& value);
/// The title line of all these files.
QString titleLine(const common::RegistreCursa& record);

}
