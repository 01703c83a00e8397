#include "challenge/sheets/team_sheets.h"

#include "challenge/computation/rider_totals.h"
#include "challenge/texts.h"
#include "common/race/team_rule.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "printing/columns.h"
#include "printing/report_lines.h"
#include "racedata/clubs/same_club.h"
#include "results/run/team_scores.h"
#include "results/texts.h"
#include "setup/ties/team_groups.h"

namespace challenge {

using common::RaceTime;
using common::Title;
using printing::fittedLeft;
using printing::oneDecimal;

namespace {

/// So that it ends at this position.
QString endingAt(int end, const QString& text)
{
    return text.rightJustified(end);
}

QString numbered(size_t race, const QString& name, int width)
{
    return QString::number(race + 1).rightJustified(3) + ".- " + fittedLeft(name, width) + u' ';
}

QStringList historyByPoints(const StandingsPaper& paper, const TeamStanding& team)
{
    QStringList lines = {endingAt(77, "Puntos  nºInscritos"), endingAt(77, "======  ===========")};
    double sum = 0;
    for (size_t race = 0; race < team.results.size(); ++race) {
        const TeamResult& result = team.results[race];
        sum += result.points;
        lines << numbered(race, paper.standings.races[race].name, 50)
                + endingAt(6, result.points == 0 ? "---" : oneDecimal(result.points))
                + endingAt(9, QString::number(result.riders).rightJustified(2, u'0'))
              << endingAt(64, "======") << endingAt(63, oneDecimal(sum));
    }
    return lines;
}

QStringList historyByTime(const StandingsPaper& paper, const TeamStanding& team)
{
    QStringList lines = {QString(55, u' ') + paper.titles[Title::seriesTimeColumns],
        endingAt(90, "============  ====== ===== ===== =====")};
    RaceTime sum;
    for (size_t race = 0; race < team.results.size(); ++race) {
        sum += team.results[race].time;
        lines << numbered(race, paper.standings.races[race].name, 47) + team.results[race].time.text();
    }
    return lines << endingAt(63, "==========") << endingAt(62, sum.text());
}

struct Scorer {
    QString name;
    QString category; ///< empty where the operator has given the team points
    QString club;
    QString result; ///< points or a time

    /// Surname, name, category, identity number, club, sponsor, result. Older files hold points with their decimal
    /// comma and without quotes.
    static Scorer parse(const QString& line)
    {
        const QStringList items = platform::itemsOf(line);
        return {items.value(0) + u' ' + items.value(1), items.value(2), items.value(4), items.mid(6).join(u',')};
    }

    bool isRider() const { return !category.isEmpty(); }
    double points() const { return platform::parseDecimal(result).value_or(0); }
};

/// What those of one team have scored in a race.
struct TeamScore {
    std::vector<Scorer> scorers = {};
    bool counts = false; ///< enough of its riders have scored
    double ofRiders = 0;
    double byHand = 0;
    RaceTime time = {};

    static TeamScore of(const QStringList& scorersOfRace, const QString& club, int minimum)
    {
        TeamScore score;
        int riders = 0;
        for (const QString& line : scorersOfRace) {
            const Scorer scorer = Scorer::parse(line);
            if (!racedata::sameClub(scorer.club, club))
                continue;
            riders += scorer.isRider();
            (scorer.isRider() ? score.ofRiders : score.byHand) += scorer.points();
            score.time += RaceTime::parse(scorer.result).value_or(RaceTime());
            score.scorers.push_back(scorer);
        }
        score.counts = riders >= minimum;
        return score;
    }

    double points() const { return (counts ? ofRiders : 0) + byHand; }

    QStringList riders(bool byTime) const
    {
        QStringList lines;
        for (const Scorer& scorer : scorers)
            lines << "   " + fittedLeft(scorer.name, 25) + QString(10, u' ') + fittedLeft(scorer.category, 5)
                    + endingAt(12, byTime ? scorer.result : oneDecimal(scorer.points()));
        return lines;
    }
    QStringList sumOfTimes() const { return {endingAt(55, "--------"), endingAt(55, time.text())}; }
    QStringList sumOfPoints(platform::Language language) const
    {
        QStringList lines = {endingAt(55, "------")};
        if (!counts)
            lines << QString(40, u' ') + text::noEsClassifica.in(language);
        if (counts || points() != 0)
            lines << endingAt(55, oneDecimal(points()));
        return lines << "";
    }
};

/// Teams can be ranked by their times also in a series by points.
bool holdsTimes(const TeamScorers& scorers)
{
    return std::ranges::any_of(scorers.races,
        [](const QStringList& race) { return race.size() > 1 && Scorer::parse(race[1]).result.contains(u':'); });
}

}

bool keepsScorers(const common::RegistreCursa& race)
{
    return !common::countsFirstRiders(common::TeamRule(race.modeEquips));
}

QStringList escriuDadesPersonalsEquip(const StandingsPaper& paper, const TeamStanding& team)
{
    QStringList lines = {u' ' + paper.settings().nomChallenge, "", u' ' + team.club + " - " + team.publicitat, "",
        u' ' + paper.titles[Title::racesHeld] + " : " + QString::number(paper.races()) + "  "
            + paper.titles[Title::afterRaceNumber],
        ""};
    if (const int percent = paper.record.xifraRepte2; percent > 0)
        lines << QString(" Se tienen que tener un minimo de %1 corredores inscritos en %2 Brunvel para clasificarse")
                     .arg(paper.settings().minCorredorsEquip)
                     .arg(racesNeeded(percent, paper.races()));
    return lines << "" << (paper.isByTime() ? historyByTime(paper, team) : historyByPoints(paper, team));
}

TeamScorers TeamScorers::read(const QString& seriesFolder, int races, TeamTable table, const QString& groupsFile)
{
    const bool first = table == TeamTable::first;
    TeamScorers scorers;
    for (int race = 1; race <= races; ++race) {
        const QString name
            = results::scorersFile(race, first ? results::TeamRanking::first : results::TeamRanking::second);
        scorers.races.push_back(platform::linesIn(platform::joined(seriesFolder, name)));
    }
    if (const auto groups = setup::TeamGroups::read(groupsFile))
        scorers.minimum = first ? groups->primera.puntuen : groups->segona ? groups->segona->puntuen : 0;
    return scorers;
}

QStringList estadisticaEquip(
    const TeamScorers& scorers, const QString& club, const QString& heading, const StandingsPaper& paper)
{
    const bool byTime = paper.isByTime() || holdsTimes(scorers);
    QStringList lines = {text::puntuacionsCorredorClassificacioEquips.in(paper.language), "Del Equipo : " + heading};
    double points = 0;
    RaceTime time;
    for (const QStringList& race : scorers.races) {
        if (race.isEmpty())
            lines << "No hay clasificación por Equipos en esta carrera" << QString(51, u'-');
        else
            lines << "" << race.first() << QString(55, u'-');
        const TeamScore score = TeamScore::of(race.mid(1), club, scorers.minimum);
        points += score.points();
        time += score.time;
        lines << score.riders(byTime) << (byTime ? score.sumOfTimes() : score.sumOfPoints(paper.language));
    }
    return lines << ""
                 << (byTime ? text::tempsEquipDurantTotaLaChallenge.in(paper.language) + "  " + time.text()
                            : text::totalPuntsDurantTotaLaChallenge.in(paper.language) + "  "
                                + endingAt(6, oneDecimal(points)));
}

}
