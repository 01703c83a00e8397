#pragma once
#include "common/office/print_titles.h"
#include "results/run/team_scores.h"

/// The reports of who scored for whom.
namespace results {

/// Who scored for whom: the lines to print, and those that the series reads.
struct ScoreLines {
    QStringList report;
    QStringList series; ///< `Vidal,Oriol,ELITE,40000001,C.C. Vallverd,Taller,"25,0"`
};
ScoreLines pointsLines(const std::vector<TeamScore>& scores, const ScoreRules& rules,
    const common::RegistreCursa& record, const common::PrintTitles& titles, platform::Language language);
ScoreLines timesLines(const std::vector<TeamScore>& scores, const ScoreRules& rules,
    const common::RegistreCursa& record, const common::PrintTitles& titles, platform::Language language);

/// A rider of a school with his points and those of the team up to him.
QString schoolLine(const racedata::Rider& rider, double points, double ofTeam);
/// `value` is what he brought: points or a time.
QString seriesLine(const racedata::Rider& rider, const QString& value);
/// The title line of all these files.
QString titleLine(const common::RegistreCursa& record);

}
