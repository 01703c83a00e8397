#include "track/reports/result_lists.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "printing/report_lines.h"
#include "racedata/conditions.h"
#include "racedata/track/event_ranking.h"
#include "track/meeting/scoring.h"
#include "track/texts.h"

#include <algorithm>

namespace track {

using common::Title;
using printing::blanks;
using printing::fittedLeft;
using printing::posaGuions;
using racedata::ResultPart;

namespace {

/// What the further column of the UCI layout holds.
enum class Identity { uciCode, licence };

const printing::ReportLook joinedLists{{.fontSize = 9, .linesPerPage = 69, .leftMargin = 12}, 8.75};

/// Two blanks, and the number at the right end of its field. A longer one takes the blanks too.
QString figure(double number, int width)
{
    return platform::decimalText(number).rightJustified(2 + width);
}

template <class Rider>
QString placeAndBib(const Rider& rider)
{
    return figure(rider.clasificacio, 3) + figure(rider.dorsal, 4);
}

template <class Rider>
QString categoryAndSponsor(const Rider& rider)
{
    return fittedLeft(rider.categoria, 5) + "  " + fittedLeft(rider.publicitat, 20);
}

QString identityField(const QString& identity)
{
    return "  " + fittedLeft(identity, 12) + u' ';
}

/// Where points don't count, laps are printed as soon as they tell riders apart.
std::vector<ResultPart> printedParts(const Discipline& discipline, const std::vector<Entrant*>& placed)
{
    std::vector<ResultPart> parts = discipline.printed;
    const auto isLapped = [](const Entrant* rider) { return rider->voltes > 0; };
    if (!discipline.isRiddenForPoints() && std::ranges::none_of(placed, isLapped))
        std::erase(parts, ResultPart::laps);
    return parts;
}

QString columnTitles(const Discipline& discipline, const std::vector<ResultPart>& parts, Layout layout,
    Identity identity, platform::Language language)
{
    const bool bare = discipline == Discipline::Name::elimination;
    const QString name
        = (discipline == Discipline::Name::madison ? text::surnamesOfPair : text::surnameAndName).in(language);
    const QString code = (identity == Identity::licence ? text::licenceColumn : text::uciCodeColumn).in(language);
    const QString who = layout == Layout::normal ? u' ' + fittedLeft(name, 21)
                                                 : fittedLeft(code, bare ? 11 : 13) + fittedLeft(name, bare ? 23 : 21);
    const QString laps = isAmong(ResultPart::laps, parts) ? "Vts " : "";
    const QString results = bare
        ? ""
        : blanks(12) + laps + (discipline.isRiddenForPoints() ? " Pts " : fittedLeft(text::timeColumn.in(language), 6));
    return "   Clas  Dor " + who + text::categoryAndSponsorColumns.in(language) + results;
}

QString resultOf(const Entrant& rider, const std::vector<ResultPart>& parts)
{
    QString result;
    for (const ResultPart part : parts) {
        if (part == ResultPart::laps)
            result += figure(rider.voltes, 2);
        else if (part == ResultPart::points)
            result += figure(rider.puntos, 3);
        else if (!rider.isPlacedByRounds())
            result += "  " + rider.temps;
    }
    return result;
}

QString lineOf(const Entrant& rider, const std::vector<ResultPart>& parts, Layout layout, Identity identity)
{
    const QString name = rider.noms.isEmpty() ? common::printedName(rider) : rider.noms;
    const QString before
        = layout == Layout::uci ? identityField(identity == Identity::licence ? rider.DNI : rider.codiUCI) : blanks(3);
    return placeAndBib(rider) + before + fittedLeft(name, 20) + u' ' + categoryAndSponsor(rider)
        + resultOf(rider, parts);
}

QString fileOf(const TrackEvent& event, Layout layout)
{
    return (layout == Layout::uci ? "clasUCI_" : "clas_") + event.clau + ".txt";
}

/// Adds the event in both layouts beside the report, and in the wanted one to its lines.
void escriuClassificacio(
    Report& report, const common::Race& race, const TrackEvent& event, Layout wanted, Identity identity)
{
    Entrants entrants = racedata::readEntrants(race.database(), event.clau);
    const EventRules rules = EventRules::of(race, event);
    const std::vector<Entrant*> placed = classificaProva(entrants, rules);
    if (placed.empty())
        return;
    racedata::countFromLeader(placed, rules.points);
    const Discipline& discipline = racedata::disciplineOf(event.clau);
    const std::vector<ResultPart> parts = printedParts(discipline, placed);
    for (const Layout layout : {Layout::normal, Layout::uci}) {
        QStringList lines = {{}, "  " + report.listing.subject.titles[Title::trackEvent] + u' ' + event.titol, {},
            columnTitles(discipline, parts, layout, identity, report.listing.subject.language),
            posaGuions(2, layout == Layout::uci ? 86 : 74)};
        for (const Entrant* rider : placed)
            lines.append(lineOf(*rider, parts, layout, identity));
        report.beside[fileOf(event, layout)] = lines;
    }
    report.listing.lines += report.beside[fileOf(event, wanted)];
}

Report everyEvent(
    const Meeting& meeting, const platform::Text& name, const QString& file, Layout layout, Identity identity)
{
    Report report = Report::of(meeting.race(), file);
    report.listing.name = name.in(report.language());
    report.listing.look = joinedLists;
    for (const TrackEvent& event : meeting.events())
        escriuClassificacio(report, meeting.race(), event, layout, identity);
    return report;
}

QString titleLine(const common::RegistreCursa& record, const common::PrintTitles& titles)
{
    return "  " + titles[Title::event] + blanks(4) + " : " + fittedLeft(record.titolCursa, 66);
}

QString dateLine(const common::RegistreCursa& record, const common::PrintTitles& titles)
{
    return "  " + titles[Title::date] + "  " + fittedLeft(record.dataCursa, 8);
}

QStringList officialHeading(const common::Race& race, const common::PrintTitles& titles)
{
    const common::RegistreCursa& record = race.record();
    const int registered = racedata::countRows(race.database(), tables::riders);
    return {{}, blanks(44) + titles[Title::officialReport] + blanks(45), {}, titleLine(record, titles), {},
        dateLine(record, titles) + "  " + titles[Title::classInReport] + fittedLeft(record.codiClase, 6) + "  "
            + titles[Title::federation] + "  " + fittedLeft(record.federacio, 15),
        "  " + titles[Title::organiser] + "  " + fittedLeft(record.entitatOrganitzadora, 25) + blanks(13)
            + titles[Title::number] + fittedLeft(record.llicenciaClub, 12),
        "  " + titles[Title::entered] + "  " + QString::number(registered)};
}

QStringList generalLines(
    const QString& heading, const Tally& tally, const Standings& ranked, Layout layout, platform::Language language)
{
    const bool uci = layout == Layout::uci;
    const QString code = uci ? u' ' + fittedLeft(text::uciCodeColumn.in(language), 13) : QString();
    QStringList lines = {{}, heading, uci ? "  " : "",
        "  Clas  Dor " + code + fittedLeft(text::surnameAndName.in(language), 30)
            + text::categoryAndSponsorColumns.in(language) + blanks(uci ? 13 : 11) + text::pointsColumn.in(language),
        posaGuions(2, uci ? 90 : 75)};
    for (const Standing& rider : ranked) {
        if (rider.*tally.points == 0)
            break;
        lines.append(placeAndBib(rider) + (uci ? identityField(rider.codiUCI) : " ")
            + fittedLeft(common::fullName(rider), 30) + categoryAndSponsor(rider) + figure(rider.*tally.points, 5));
    }
    return lines;
}

}

Report eventResults(const Meeting& meeting, Layout layout)
{
    const TrackEvent& event = meeting.event();
    Report report = Report::of(meeting.race(), fileOf(event, layout));
    report.listing.name = nameIn(layout, text::resultsOfEvent.in(report.language()).arg(event.titol));
    escriuClassificacio(report, meeting.race(), event, layout, Identity::uciCode);
    return report;
}

Report allEventResults(const Meeting& meeting, Layout layout)
{
    const bool uci = layout == Layout::uci;
    Report report = everyEvent(meeting, text::resultsOfAllEvents, uci ? "TotalUCI_Pista.txt" : "Total_Pista.txt",
        layout, uci ? Identity::uciCode : Identity::licence);
    printing::Listing& listing = report.listing;
    listing.name = nameIn(layout, listing.name);
    const common::RegistreCursa& record = meeting.race().record();
    if (!listing.lines.isEmpty())
        listing.lines
            = QStringList{{}, titleLine(record, listing.subject.titles), {}, dateLine(record, listing.subject.titles)}
            + listing.lines;
    return report;
}

Report meetingReport(const Meeting& meeting)
{
    Report report = everyEvent(meeting, text::reportOfMeeting, "Acta_Pista.txt", Layout::uci, Identity::licence);
    printing::Listing& listing = report.listing;
    listing.look.document = printing::formats::FormateixActa;
    if (listing.lines.isEmpty())
        return report;
    listing.lines = officialHeading(meeting.race(), listing.subject.titles) + listing.lines;
    if (const auto remarks = platform::readLines(meeting.race().file(files::officialRemarks)))
        listing.lines += QStringList(2, QString()) + *remarks;
    return report;
}

Report generalResults(
    const common::Race& race, const Tally& tally, const Standings& ranked, const QString& selection, Layout layout)
{
    const auto fileIn = [&](Layout each) {
        return QString(each == Layout::uci ? "clas_UCI_Genetal%1_pista.txt" : "clas_Genetal%1_pista.txt")
            .arg(QLatin1String(tally.file));
    };
    Report report = Report::of(race, fileIn(layout));
    const QString name = tally.heading.in(report.language()).trimmed() + u' ' + selection;
    report.listing.name = nameIn(layout, name.trimmed());
    if (ranked.empty() || ranked.front().*tally.points == 0)
        return report;

    QString heading = "  " + report.listing.subject.titles[Title::trackGeneral];
    for (const QString& more : {QString(tally.label), selection})
        if (!more.isEmpty())
            heading += u' ' + more;
    for (const Layout each : {Layout::normal, Layout::uci})
        report.beside[fileIn(each)] = generalLines(heading, tally, ranked, each, report.language());
    report.listing.lines = report.beside[fileIn(layout)];
    return report;
}

}
