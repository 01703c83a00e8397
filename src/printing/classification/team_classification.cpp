#include "printing/classification/classification_blocks.h"

#include "common/race/team_rule.h"
#include "platform/text/numbers.h"
#include "printing/kind_rules.h"
#include "printing/race/rider_columns.h"
#include "printing/race/sections.h"
#include "printing/race/web_page.h"
#include "printing/report_lines.h"

namespace printing {

namespace {

using common::TeamRule;
using racedata::Team;

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

/// A race can classify its teams twice, each time with its own columns.
struct Result {
    int Team::*place;
    QString Team::*time;
    double Team::*places; ///< sum of those of the riders who count
    int Team::*bestPlace;
    double Team::*points;
};
const Result firstResult
    = {&Team::clasificacio, &Team::temps, &Team::puntometro, &Team::primerClas, &Team::puntsChallenge};
const Result secondResult
    = {&Team::clasificacio2, &Team::temps2, &Team::puntometro2, &Team::primerClas2, &Team::puntsChallenge2};

struct TeamRow {
    const ClassifiedRace& race;
    const Team& team;
    int number;
    const Result& result;
};
using TeamColumns = Columns<TeamRow>;

QString place(const TeamRow& row)
{
    return QString::number(row.team.*row.result.place);
}

QString tie(const TeamRow& row)
{
    return row.team.exequo == "*" ? "*" : "";
}

QString sponsor(const TeamRow& row)
{
    return row.team.publicitat;
}

QString time(const TeamRow& row)
{
    return show::timeOf(row.team.*row.result.time);
}

QString places(const TeamRow& row)
{
    return figure(row.team.*row.result.places);
}

QString bestPlace(const TeamRow& row)
{
    return QString::number(row.team.*row.result.bestPlace);
}

QString points(const TeamRow& row)
{
    return oneDecimal(row.team.*row.result.points);
}

QString prize(const TeamRow& row)
{
    return row.race.paysTeams ? money(row.team.premiClub) : QString();
}

QString behind(const TeamRow& row)
{
    return row.team.diferencia.isEmpty() ? "" : "a";
}

/// "1:23" behind the first team, or a word in its time; nothing without a time.
QString gap(const TeamRow& row)
{
    const bool inTimeOfFirst = row.team.diferencia.isEmpty() && !row.team.Unitats.isEmpty();
    return inTimeOfFirst ? row.race.titles[Title::teamSameTime] : row.team.diferencia;
}

TeamRule ruleOf(const ClassifiedRace& race)
{
    return TeamRule(race.record.modeEquips);
}

bool hasGap(TeamRule rule)
{
    return rule == TeamRule::timesOfThree || rule == TeamRule::timesOfTwo;
}

bool isByTime(const ClassifiedRace& race)
{
    return common::listsTimes(ruleOf(race), race.kind) && !rules::withoutResultColumns.holdsFor(race.kind);
}

std::vector<TeamRow> rowsOf(const ClassifiedRace& race, const std::vector<Team>& teams, const Result& result)
{
    std::vector<TeamRow> rows;
    for (const Team& team : teams)
        rows.push_back({race, team, int(rows.size()) + 1, result});
    return rows;
}

QStringList lines(const std::vector<TeamRow>& rows, const TeamColumns& columns, int most = everybody)
{
    QStringList result;
    for (const TeamRow& row : rows)
        if (row.number <= most)
            result.append(rowOf(columns, row));
    return result;
}

const Column<TeamRow> team = {2, 30, words, sponsor};
const TeamColumns placeAndTeam = {{2, 3, figures, place}, team};
const TeamColumns placeTieAndTeam = {{1, 3, figures, place}, {0, 1, words, tie}, team};
const TeamColumns timeColumn = {{1, 8, figures, time}};
const TeamColumns pointsColumns = {{1, 6, figures, places}, {2, 3, figures, bestPlace}};

/// What the teams are ranked by, where only one column tells it.
Column<TeamRow> decisiveColumn(const ClassifiedRace& race)
{
    if (isByTime(race))
        return {1, 8, figures, time, Title::time};
    if (ruleOf(race) == TeamRule::schoolsCup)
        return {1, 8, figures, points, Title::points};
    return {1, 8, figures, places, Title::sumOfPlaces};
}

/// In the lists of the race.
TeamColumns resultColumns(const ClassifiedRace& race)
{
    if (rules::withoutResultColumns.holdsFor(race.kind))
        return pointsColumns;
    return isByTime(race) ? timeColumn : TeamColumns();
}

QString rowForSeries(const TeamRow& row)
{
    const Team& of = row.team;
    const QString won = platform::decimalText(of.puntsChallenge).rightJustified(3, u'0');
    QStringList items = {place(row), of.club, of.publicitat, of.temps, won};
    for (QString& item : items)
        item.replace(u',', u' ');
    return items.join(u',');
}

void writeTeamLists(LotInformes& lot, const ClassifiedRace& race, const std::vector<TeamRow>& rows)
{
    const bool placesOnly = rules::withoutResultColumns.holdsFor(race.kind);
    const TeamColumns result = resultColumns(race);
    TeamColumns gapColumns;
    if (hasGap(ruleOf(race)) && !placesOnly)
        gapColumns = {{2, 1, words, behind}, {0, 8, figures, gap}};

    const auto add = [&](std::initializer_list<Report> reports, const QString& title, const QString& rule,
                         const TeamColumns& columns) {
        lot.add(reports, QStringList{u' ' + title, rule} + lines(rows, columns) + QStringList{""});
    };
    const QString title = printed(race, Title::teamClassification);
    const int width = race.record.byPrintedTeam(89, 100, 94);
    const auto rule = [&](int ofPlaces) { return posaGuions(1, placesOnly ? ofPlaces : width); };

    add({Report::equips}, race.titles[Title::teamClassification], posaGuions(1, 79),
        placeTieAndTeam + (isByTime(race) ? timeColumn : TeamColumns()) + pointsColumns);
    add({Report::uci, Report::uciReduida}, title, rule(80), placeTieAndTeam + result + gapColumns);
    add({Report::generalReduida}, title, rule(57), placeAndTeam + result + gapColumns);
    add({Report::general}, title, rule(83), placeAndTeam + result + gapColumns);
    add({Report::dosColumnes}, race.titles[Title::teamClassification], posaGuions(1, 80),
        placeAndTeam + result + gapColumns);

    const TeamColumns onFax = {{12, 3, figures, place}, team, {1, 8, figures, time}};
    lot.add(Report::fax,
        QStringList{" "} + lines(rows, onFax, 6)
            + QStringList{"", "", "", "", QString(6, u' ') + race.titles[Title::signature], posaGuions(39, 32)});
}

/// In the lists of prizes and the official report.
void writeTeamPrizes(LotInformes& lot, const ClassifiedRace& race, const std::vector<TeamRow>& rows)
{
    const bool placesOnly = rules::withoutResultColumns.holdsFor(race.kind);
    const TeamColumns prizeColumn = {{3, 7, figures, prize}};
    const int width = placesOnly ? 80 : race.record.byPrintedTeam(89, 100, 94);
    lot.add(Report::llistatPremis, {""});
    lot.add({Report::premis, Report::llistatPremis},
        QStringList{u' ' + printed(race, Title::teamClassification), posaGuions(1, width)}
            + lines(rows, placeAndTeam + resultColumns(race) + prizeColumn) + QStringList{""});

    // Teams that score by groups, schools, and the teams of a points race have a time only where it decides.
    const bool hasTimes = !placesOnly
        && (isByTime(race) || (common::countsFirstRiders(ruleOf(race)) && !rules::byPoints.holdsFor(race.kind)));
    const TeamColumns official = hasTimes ? timeColumn + prizeColumn : TeamColumns{{13, 7, figures, prize}};
    lot.add(Report::acta,
        QStringList{u' ' + race.titles[Title::teamClassification], placesOnly ? posaGuions(1, 76) : posaGuions(2, 75)}
            + lines(rows, placeAndTeam + official) + QStringList{""});

    if (race.paysTeams)
        for (const TeamRow& row : rows)
            lot.totalPremis += row.team.premiClub;
}

/// The best three, and what the series needs of each team.
void writeTeamSummaries(LotInformes& lot, const ClassifiedRace& race, const std::vector<TeamRow>& rows)
{
    QStringList podium, summary;
    if (!rows.empty()) {
        podium = {u' ' + printed(race, Title::teamClassification), posaGuions(1, 68)};
        summary = {boxed(u' ' + race.titles[Title::teamClassification]), boxed(posaGuions(1, 64))};
    }
    for (const TeamRow& row : rows) {
        const Team& of = row.team;
        if (row.number <= 3) {
            podium << "  " + QString::number(row.number) + u' ' + of.publicitat.left(30);
            summary << boxed("  " + QString::number(row.number) + "   " + fittedLeft(of.publicitat, 51) + time(row));
            lot.add(Report::dadesCursa,
                {winnerLabel(race, row.number, race.titles[Title::wideSponsorColumn]) + of.publicitat.left(30)});
        }
    }
    for (const TeamRow& row : race.teamsOfEvent.empty() ? rows : rowsOf(race, race.teamsOfEvent, firstResult))
        lot.add(Report::puntsEquips, {rowForSeries(row)});
    lot.add(Report::podiums, podium << "");
    lot.add(Report::resum, summary << boxed(""));
    lot.add(Report::dadesCursa, {""});
}

void writeTeams(LotInformes& lot, const ClassifiedRace& race, const std::vector<TeamRow>& rows)
{
    writeTeamLists(lot, race, rows);
    writeTeamSummaries(lot, race, rows);
    const auto result = decisiveColumn(race);
    lot.add(Report::pagina, capcaleraTaulaHTML(race, "Equipos", PageTable::teams, result.title));
    for (const TeamRow& row : rows)
        lot.add(Report::pagina, filaTaulaHTML(row.team, result.shows(row)));
    lot.add(Report::pagina, {"</table>"});
}

/// Whether the special rules give the race a team classification of its own.
bool isClassifiedInSeries(const ClassifiedRace& race)
{
    const TeamRule rule = ruleOf(race);
    return !race.record.senseClasEquips
        && (rule == TeamRule::schoolsCup || common::isByGroups(rule)
            || (common::takesGroups(rule) && race.record.isInSeries()));
}

bool isByTimeInSeries(const ClassifiedRace& race)
{
    return race.challenge.isByTime() || ruleOf(race) == TeamRule::groupsByTime;
}

/// Where points decide, teams without any are left out.
std::vector<TeamRow> rowsInSeries(const ClassifiedRace& race, const std::vector<Team>& teams, const Result& result)
{
    const auto all = rowsOf(race, teams, result);
    std::vector<TeamRow> rows;
    std::copy_if(all.begin(), all.end(), std::back_inserter(rows),
        [&](const TeamRow& row) { return isByTimeInSeries(race) || row.team.*result.points != 0; });
    return rows;
}

/// The teams of a series or stage race, or the second classification, in a report of their own.
QStringList seriesTeams(const ClassifiedRace& race, const std::vector<TeamRow>& rows, const QString& before)
{
    const auto title = [&](Title which) { return race.titles[which]; };
    const QString heading = fittedLeft(before + title(Title::teamClassification), 41);
    if (!isByTimeInSeries(race))
        return QStringList{heading + title(Title::points), posaGuions(1, 57)}
        + lines(rows, placeTieAndTeam + TeamColumns{{4, 6, figures, points}}) + QStringList{""};
    return QStringList{
               heading + title(Title::time) + "    " + title(Title::points) + u' ' + title(Title::bestPlaceColumn),
               posaGuions(1, 66)}
    + lines(
        rows, placeTieAndTeam + TeamColumns{{4, 8, figures, time}, {5, 4, figures, places}, {5, 3, figures, bestPlace}})
        + QStringList{""};
}

/// The first three of them in the stage summary.
QStringList seriesTeamsInSummary(const ClassifiedRace& race, const std::vector<TeamRow>& rows)
{
    const TeamColumns result
        = isByTimeInSeries(race) ? TeamColumns{{20, 8, figures, time}} : TeamColumns{{4, 6, figures, points}};
    QStringList summary = {u' ' + race.titles[Title::teamClassification], posaGuions(1, 64)};
    summary += lines(rows, placeTieAndTeam + result).mid(0, 3);
    for (QString& line : summary)
        line = boxed(line);
    return summary;
}

}

void escriureClassificacioEquips(LotInformes& lot, const ClassifiedRace& race)
{
    if (race.record.senseClasEquips || race.record.prolog)
        return;
    const auto rows = rowsOf(race, race.teams, firstResult);
    const bool isListed = !common::takesGroups(ruleOf(race)) && !rules::withoutTeamReport.holdsFor(race.kind);
    if (isListed)
        writeTeams(lot, race, rows);
    // What the teams win is paid whichever report ranks them.
    if (isListed || (race.paysTeams && std::ranges::any_of(race.teams, [](const Team& t) { return t.premiClub > 0; })))
        writeTeamPrizes(lot, race, rows);
}

void escriureClassificacioEquipsEtapa(LotInformes& lot, const ClassifiedRace& race)
{
    if (!isClassifiedInSeries(race))
        return;
    const auto rows = rowsInSeries(race, race.teams, firstResult);
    // It takes the place of what the ordinary rules have written.
    lot.replace(Report::equips, seriesTeams(race, rows, " "));
    lot.add(Report::equipsEtapa, lot.lines(Report::equips));
    lot.add(Report::resum, seriesTeamsInSummary(race, rows));
}

void escriureClassificacioEquips2(LotInformes& lot, const ClassifiedRace& race)
{
    if (race.secondTeams.empty())
        return;
    const auto rows = rowsInSeries(race, race.secondTeams, secondResult);
    lot.add(Report::equips2, seriesTeams(race, rows, " 2ª-"));
    // One of the two classifications ends the stage summary.
    if (!isClassifiedInSeries(race))
        lot.add(Report::resum, seriesTeamsInSummary(race, rows));
}

bool hasTeamsToList(const ClassifiedRace& race, Report report)
{
    if (report == Report::equips2)
        return !rowsInSeries(race, race.secondTeams, secondResult).empty();
    return isClassifiedInSeries(race) ? !rowsInSeries(race, race.teams, firstResult).empty() : !race.teams.empty();
}

}
