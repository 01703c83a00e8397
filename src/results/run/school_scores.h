#pragma once
#include "results/reports/team_score_lines.h"
#include "setup/scales/scale.h"

/// Team classifications of schools.
namespace results {

/// Each group of categories is ranked by itself, and its first riders bring the points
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

}
