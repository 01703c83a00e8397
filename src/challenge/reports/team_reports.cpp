#include "challenge/reports/team_reports.h"

#include "challenge/paper/figures.h"
#include "challenge/paper/list_row.h"
#include "challenge/texts.h"
#include "printing/podium.h"
#include "printing/race/rider_columns.h"
#include "printing/report_lines.h"
#include "racedata/clubs/same_club.h"

#include <QSet>

namespace challenge {

using common::Title;
using printing::oneDecimal;
using printing::posaGuions;
using enum printing::Fit;

namespace {

struct TeamRow {
    const TeamStanding& team;
    int place;
    QString mark;
    int number; ///< of the row, from 1
    QString result; ///< time or points
    QString gap;
};
using TeamColumns = printing::Columns<TeamRow>;

std::vector<TeamRow> rowsOf(const StandingsPaper& paper, TeamTable table)
{
    const TeamList list = classificaEquips(paper.standings, table);
    std::vector<TeamRow> rows;
    for (const auto& team : list) {
        QString gap;
        if (paper.isByTime() && !rows.empty() && team->numeroClas == list.front()->numeroClas) {
            const QString behind = gapText(list.front()->tempsTotal, team->tempsTotal);
            gap = behind.isEmpty() ? paper.titles[Title::teamSameTime]
                                   : paper.titles[Title::teamGapAt] + u' ' + behind.rightJustified(8);
        }
        rows.push_back({*team.entry, team.place, team.tieMark(), int(rows.size()) + 1,
            paper.isByTime() ? team->tempsTotal : oneDecimal(team->punts), gap});
    }
    return rows;
}

QString place(const TeamRow& row)
{
    return QString::number(row.place);
}

QString sponsor(const TeamRow& row)
{
    return row.team.publicitat;
}

TeamColumns resultColumns(const StandingsPaper& paper)
{
    return {{1, 3, figures, place}, {0, 3, words, [](const TeamRow& row) { return ".-" + row.mark; }},
        {2, 30, words, sponsor}, {1, paper.isByTime() ? 8 : 7, figures, &TeamRow::result}};
}

QStringList standingsOf(const StandingsPaper& paper, const std::vector<TeamRow>& rows)
{
    return linesOf(resultColumns(paper) + TeamColumns{{1, 0, words, &TeamRow::gap}}, rows);
}

QString clubAndSponsor(const TeamRow& row)
{
    const TeamStanding& team = row.team;
    return racedata::sameClub(team.club, team.publicitat) ? team.club : team.club + u',' + team.publicitat;
}

QStringList podiumOf(const std::vector<TeamRow>& rows)
{
    constexpr int bothNames = 2 * racedata::clubWidth + 1;
    QStringList lines;
    for (const TeamRow& row : std::span(rows).first(printing::onPodium(rows, &TeamRow::place)))
        lines << rowOf(TeamColumns{{1, 3, figures, place}, {1, int(row.mark.size()), words, &TeamRow::mark},
                           {2, bothNames, words, clubAndSponsor}},
            row);
    return lines;
}

QStringList summaryOf(const StandingsPaper& paper, const std::vector<TeamRow>& rows)
{
    const TeamColumns team = {{0, 7, figures, [](const TeamRow& row) { return QString::number(row.number) + " .-"; }},
        {1, 30, words, sponsor}};
    const TeamColumns result = paper.isByTime()
        ? TeamColumns{{17, 8, figures, &TeamRow::result}}
        : TeamColumns{{15, 7, figures, &TeamRow::result}, {1, 0, words, [](const TeamRow&) { return "Pts"; }}};
    return linesOf(team + result, rows, 3);
}

}

QString ruleOfTeamMode(const StandingsPaper& paper)
{
    return posaGuions(1, paper.record.byPrintedTeam(92, 103, 96));
}

QStringList teamBlock(const StandingsPaper& paper, TeamTable table)
{
    const QString heading = (table == TeamTable::second ? " 2ª " : " ") + paper.titles[Title::teamClassification];
    return QStringList{heading, ruleOfTeamMode(paper)} + standingsOf(paper, rowsOf(paper, table));
}

void llistatEquips(LotInformesChallenge& lot, const StandingsPaper& paper)
{
    const auto rows = rowsOf(paper, TeamTable::first);
    const QString& jersey = paper.settings().maillotEquips;
    const QString heading = u' ' + paper.titles[Title::teamClassification];
    const QString named = jersey.isEmpty() ? heading : heading + "  " + jersey;

    const QStringList block = QStringList{named, ruleOfTeamMode(paper)} + standingsOf(paper, rows);
    lot.add(generalReports, block);
    lot[Report::teams] << block;

    const TeamColumns withPrize = resultColumns(paper)
        + TeamColumns{{paper.isByTime() ? 4 : 2, 7, figures,
            [](const TeamRow& row) { return printing::money(row.team.premiClub); }}};
    const TeamColumns allowance = {{1, 1, words, [](const TeamRow&) { return "-"; }},
        {1, 7, figures, [](const TeamRow& row) { return printing::money(row.team.dietas); }}};
    lot[Report::official] << heading << ruleOfTeamMode(paper) << linesOf(withPrize, rows, 10);
    lot[Report::prizes] << heading << posaGuions(1, 77) << linesOf(withPrize + allowance, rows);
    lot[Report::summary] << heading << posaGuions(1, 65) << summaryOf(paper, rows) << "";

    if (rows.empty())
        return;
    lot[Report::podiums] << named << posaGuions(1, 58) << podiumOf(rows) << "";
    lot.jerseys.setLeadingTeam(jersey, text::generalEquips.in(paper.language), rows.front().team.club);
    for (const TeamRow& row : rows)
        lot.totalPremis += row.team.premiClub + row.team.dietas;
}

void llistatEquips2(LotInformesChallenge& lot, const StandingsPaper& paper)
{
    const auto rows = rowsOf(paper, TeamTable::second);
    const QStringList block = QStringList{""} + teamBlock(paper, TeamTable::second);
    lot.add(generalReports, block);
    lot[Report::secondTeams] << block;
    for (const TeamRow& row : rows)
        lot.totalPremis += row.team.premiClub;
}

QStringList llistatOrdreEquips(const StandingsPaper& paper)
{
    constexpr int most = 30;
    if (paper.categories.isEmpty())
        return {};
    QStringList lines = {"", u' ' + paper.titles[Title::orderOfTeams], posaGuions(1, 92)};
    QSet<QString> listed;
    for (const auto& rider :
        seleccionaClassificats(paper.standings, {paper.categories, strandOfGeneral(paper.settings())})) {
        const QString club = racedata::clubKey(rider->club);
        if (club.isEmpty() || listed.contains(club) || listed.size() == most)
            continue;
        listed.insert(club);
        lines << QString::number(listed.size()).rightJustified(4) + " .- " + rider->publicitat;
    }
    return lines;
}

}
