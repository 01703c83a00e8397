#include "results/reports/team_score_lines.h"

#include "common/values/names.h"
#include "platform/tables/csv.h"
#include "platform/text/numbers.h"
#include "printing/report_lines.h"
#include "results/texts.h"
#include "setup/texts.h"

namespace results {

using common::Title;
using printing::blanks;
using printing::fittedLeft;
using printing::oneDecimal;
using racedata::Rider;

namespace {

/// Figures stand right; one that is too long for its column is printed whole.
QString figure(const QString& text, int width)
{
    return text.rightJustified(width, u' ');
}

QString teamName(const racedata::Team& team)
{
    return team.club + u'/' + team.publicitat;
}

}

QString titleLine(const common::RegistreCursa& record)
{
    constexpr int width = 66;
    return fittedLeft(record.titolCursa, width);
}

QString seriesLine(const Rider& rider, const QString& value)
{
    return platform::csvLine(
        {rider.cognom1, rider.nom, rider.categoria, rider.DNI, rider.club, rider.publicitat, value});
}

QString schoolLine(const Rider& rider, double points, double ofTeam)
{
    constexpr int figures = 7;
    return blanks(2) + fittedLeft(common::printedName(rider), 22) + blanks(2) + rider.categoria + blanks(5)
        + fittedLeft(rider.club + " / " + rider.publicitat, 28) + figure(platform::decimalText(points, u','), figures)
        + figure(platform::decimalText(ofTeam, u','), figures);
}

ScoreLines pointsLines(const std::vector<TeamScore>& scores, const ScoreRules& rules,
    const common::RegistreCursa& record, const common::PrintTitles& titles, platform::Language language)
{
    constexpr int figures = 7;
    constexpr int width = 90;
    const TeamColumns& columns = columnsOf(rules.ranking);
    ScoreLines lines{{titleLine(record), "", titles[Title::teamDetailsByPoints], ""}, {titleLine(record)}};
    for (const TeamScore& score : scores) {
        lines.report << fittedLeft(teamName(score.team), 77) + "Clas   Puntos" << printing::posaGuions(0, width);
        const double points = score.team.*columns.puntsChallenge;
        if (score.unlisted && points == 0)
            continue;
        // The series counts whoever has enough scorers, and doesn't ask how many riders were on the list.
        const bool isLargeEnough = score.team.numeroCorredors >= rules.groups.minimInscrits;
        double ofRiders = 0;
        for (const TeamScore::Scorer& scorer : score.scorers) {
            const Rider& rider = scorer.rider;
            ofRiders += score.ranked ? scorer.points : 0;
            lines.report << blanks(40) + fittedLeft(common::printedName(rider), 25) + blanks(2) + rider.categoria
                    + blanks(2) + figure(QString::number(scorer.place), figures) + blanks(2)
                    + figure(oneDecimal(scorer.points), figures);
            if (isLargeEnough)
                lines.series << seriesLine(rider, oneDecimal(scorer.points));
        }
        if (points != ofRiders) { // the operator has given it some
            const QString caption = text::furtherPoints.in(language);
            const QString further = oneDecimal(points - ofRiders);
            lines.report << blanks(40) + fittedLeft(caption, 43) + figure(further, figures);
            lines.series << platform::csvLine({caption, "", "", "", score.team.club, score.team.publicitat, further});
        }
        lines.report << blanks(width - figures) + QString(figures, u'-');
        if (!score.ranked)
            lines.report << blanks(74) + text::noEsClassifica.in(language);
        if (score.ranked || points != 0)
            lines.report << blanks(width - figures) + figure(oneDecimal(points), figures);
        lines.report << "";
    }
    return lines;
}

ScoreLines timesLines(const std::vector<TeamScore>& scores, const ScoreRules& rules,
    const common::RegistreCursa& record, const common::PrintTitles& titles, platform::Language language)
{
    constexpr int width = 42;
    const QString heading = rules.ranking == TeamRanking::second ? titles[Title::teamDetailsByPoints]
                                                                 : u' ' + titles[Title::teamDetailsByTime];
    ScoreLines lines{{titleLine(record), "", heading, ""}, {titleLine(record)}};
    for (const TeamScore& score : scores) {
        lines.report << teamName(score.team) << printing::posaGuions(0, width);
        for (const TeamScore::Scorer& scorer : score.scorers) {
            const Rider& rider = scorer.rider;
            lines.report << fittedLeft(common::printedName(rider), 25) + blanks(2) + rider.categoria + blanks(2)
                    + rider.temps + blanks(2) + QString::number(scorer.place);
            lines.series << seriesLine(rider, rider.temps);
        }
        lines.report << blanks(width - 8) + QString(8, u'-')
                     << (score.ranked ? score.team.*columnsOf(rules.ranking).temps : text::noSeClasifica.in(language))
                            .rightJustified(width, u' ')
                     << "";
    }
    return lines;
}

}
