#include "challenge/reports/report_header.h"

#include "challenge/kind_rules.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "printing/columns.h"

#include <cmath>

namespace challenge {

using common::Title;
using printing::fittedLeft;

namespace {

struct Distance {
    int tenths = 0; ///< of a kilometre, of all races
    std::optional<double> average; ///< km/h of the winners, over the races that have a distance and a time

    static Distance of(const StandingsPaper& paper)
    {
        Distance distance;
        double timedKm = 0;
        common::RaceTime time;
        for (const CountedRace& race : paper.standings.races) {
            distance.tenths += int(std::lround(race.km * 10));
            if (race.km > 0 && race.winnerTime > common::RaceTime()) {
                timedKm += race.km;
                time += *race.winnerTime;
            }
        }
        if (timedKm > 0)
            distance.average = timedKm * 3600 / double(time.seconds());
        return distance;
    }
};

QString labelled(const StandingsPaper& paper, Title label, const QString& value)
{
    return u' ' + fittedLeft(paper.titles[label], 11) + " : " + value;
}

QString racesLine(const StandingsPaper& paper, Title unit)
{
    return labelled(paper, Title::racesHeld, QString::number(paper.races()) + "  " + paper.titles[unit]);
}

QString distanceLine(const StandingsPaper& paper)
{
    const Distance distance = Distance::of(paper);
    const QString average = distance.average ? printing::twoDecimals(*distance.average) : "";
    const auto& titles = paper.titles;
    return u' ' + titles[Title::totalDistance] + " : " + platform::decimalText(distance.tenths / 10.0, u',') + "  "
        + titles[Title::km] + " - " + titles[Title::averageOnPodium] + " : " + average + u' '
        + titles[Title::kmPerHourOfSeries];
}

struct Field {
    Title label;
    QString value;
};

QString sideBySide(const common::PrintTitles& titles, const Field& left, const std::optional<Field>& middle = {},
    const std::optional<Field>& right = {})
{
    std::vector<printing::ReportColumn> texts = {{titles[left.label], 22}, {":", 24}, {left.value, middle ? 37 : 66}};
    if (middle)
        texts.insert(texts.end(), {{titles[middle->label], 51}, {":", 53}, {middle->value, 66}});
    if (right)
        texts.insert(texts.end(), {{titles[right->label], 86}, {":", 88}, {right->value}});
    return printing::posaColumnes(1, texts);
}

QString countOf(int riders)
{
    return QString::number(riders).rightJustified(4);
}

/// With distance and speed, as far as they are known.
QString finishersLine(const StandingsPaper& paper)
{
    const Distance distance = paper.isByTime() ? Distance::of(paper) : Distance();
    std::optional<Field> km, average;
    if (distance.tenths > 0)
        km = {Title::distanceInReport, QString("%1,%2").arg(distance.tenths / 10, 3).arg(distance.tenths % 10)};
    if (distance.average)
        average = {Title::averageSpeed, u' ' + platform::decimalText(std::round(*distance.average * 100) / 100)};
    return sideBySide(paper.titles, {Title::finishers, countOf(paper.standings.races.back().classified)}, km, average);
}

QStringList officialHeader(const StandingsPaper& paper)
{
    const auto& titles = paper.titles;
    const common::RegistreCursa& race = paper.record;
    const CountedRace& last = paper.standings.races.back();
    // Who begins a stage race is entered for all of it; each race of a challenge has its own riders.
    const CountedRace& entered = paper.isByTime() ? paper.standings.races.front() : last;
    QStringList lines = {QString(44, u' ') + titles[Title::officialReport], "",
        u' ' + titles[Title::event] + " : " + paper.settings().nomChallenge, ""};
    if (!paper.isByTime())
        lines << sideBySide(titles, {Title::raceName, race.titolCursa});
    return lines << sideBySide(titles, {Title::date, race.dataCursa}, Field{Title::classInReport, race.codiClase},
               Field{Title::federation, race.federacio})
                 << sideBySide(titles, {Title::organiser, race.entitatOrganitzadora}, {},
                        Field{Title::number, race.llicenciaClub})
                 << sideBySide(titles, {Title::outsideLimit, countOf(last.outsideLimit)},
                        Field{Title::withdrawn, countOf(last.withdrawn)},
                        Field{Title::entered, u' ' + QString::number(entered.started)})
                 << finishersLine(paper) << "" << QString(45, u' ') + titles[Title::classificationInCapitals];
}

}

void impCapsal(LotInformesChallenge& lot, const StandingsPaper& paper)
{
    const bool byTime = paper.isByTime();
    const QString& stored = paper.settings().nomChallenge;
    const QString name = u' ' + stored;
    const QString nameWithoutNumber = stored.startsWith(u'0') ? u' ' + stored.mid(4) : name;
    const QString races = racesLine(paper, byTime ? Title::stages : Title::afterRaceNumber);
    const QString lastRace = races + " : " + paper.record.titolCursa;
    const QString date = labelled(paper, Title::date, paper.record.dataCursa);
    const QStringList distance = byTime ? QStringList{distanceLine(paper), ""} : QStringList();

    const QStringList usual = QStringList{nameWithoutNumber, "", lastRace, date, ""} + distance;
    lot.add(generalReports, usual);
    lot[Report::teams] << usual;
    lot[Report::podiums] << nameWithoutNumber << "" << (byTime ? races : lastRace) << date << "" << distance;
    for (const QString& title : QStringList{name, races, date} + distance.mid(0, 1))
        lot[Report::spreadsheet] << (title.contains(u',') ? platform::quotedItem(title) : title);
    if (byTime)
        lot[Report::summary] << races << "" << date << distance;
    else if (rules::withShortStandingsSummary.holdsFor(paper.kind))
        lot[Report::summary] << lastRace << "" << name << "";
    else
        lot[Report::summary] << name << "" << lastRace << date << "";
    lot[Report::official] << officialHeader(paper);
    lot[Report::prizes] << name << "" << u' ' + paper.titles[Title::prizesOfClassification] << "";
}

QString scoringLine(const StandingsPaper& paper, int races)
{
    const auto& titles = paper.titles;
    return u' ' + titles[Title::scoring] + " : " + QString::number(races) + "  " + titles[Title::scoringRaces];
}

QStringList escriuLlistaProves(const StandingsPaper& paper)
{
    const auto& titles = paper.titles;
    QStringList lines = {scoringLine(paper, paper.record.racesThatCount(paper.races())), printing::posaGuions(1, 86)};
    for (size_t number = 0; number < paper.listedRaces.size(); ++number) {
        const auto& race = paper.listedRaces[number];
        printing::ReportLine line;
        line.addWords(1, 63, paper.standings.races[number].name);
        if (race.pointsToWinner != 0) {
            line.addWords(1, 8, race.date);
            line.addWords(1, 1, "-");
            line.addFigures(0, 4, QString::number(race.pointsToWinner));
            line.addWords(2, 0, titles[Title::pts]);
        } else if (!paper.isOnTrack) {
            line.addWords(2, 0, titles[Title::noPoints]);
        }
        lines << line.text();
    }
    return lines << "";
}

}
