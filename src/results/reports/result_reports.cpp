#include "results/reports/result_reports.h"

#include "common/race/team_rule.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/row_of.h"
#include "platform/text/captions.h"
#include "platform/text/numbers.h"
#include "printing/classification/classification_blocks.h"
#include "printing/classification/general_headings.h"
#include "printing/classification/team_lists.h"
#include "printing/race/rider_columns.h"
#include "printing/report_lines.h"
#include "racedata/event_race.h"
#include "racedata/ranking/marked_classification.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/ranking.h"
#include "results/kind_rules.h"
#include "results/reports/riders_by_team.h"
#include "results/texts.h"
#include "setup/texts.h"

#include <algorithm>

namespace results {

using common::PrintedTeam;
using common::Sport;
using common::Title;
using printing::ClassifiedRace;
using printing::Report;
using printing::ReportLook;
namespace formats = printing::formats;
using namespace needs;

namespace {

/// Their races are reported one by one and then together.
bool isReportedTogether(const common::RaceKind& kind)
{
    return rules::reportsJoined.holdsFor(kind) || (kind.circuit && rules::reportsJoinedOnCircuit.holdsFor(kind));
}

/// Type sizes by what the reports show of a team: club and sponsor need the room.
struct TypeSizes {
    double print;
    double editor;
};

TypeSizes sizesOf(const ClassifiedRace& race)
{
    const bool clubAndSponsor = race.record.printedTeam() == PrintedTeam::clubAndSponsor;
    if (rules::isDownhill.holdsFor(race.kind))
        return clubAndSponsor ? TypeSizes{7, 7.5} : TypeSizes{7.5, 9};
    if (race.sport == Sport::triathlon)
        return clubAndSponsor ? TypeSizes{7, 7} : TypeSizes{8, 9};
    if (race.sport == Sport::duathlon)
        return clubAndSponsor ? TypeSizes{7, 7.5} : TypeSizes{8, 9};
    return clubAndSponsor ? TypeSizes{8, 9} : TypeSizes{10, 10};
}

printing::DocumentFormat documentOf(const ClassifiedRace& race)
{
    const PrintedTeam team = race.record.printedTeam();
    if (rules::isDownhill.holdsFor(race.kind))
        return team == PrintedTeam::sponsor ? formats::Formateix2 : formats::Formateix1_7;
    return team == PrintedTeam::clubAndSponsor ? formats::Formateix2 : formats::Formateix1;
}

/// Columns of the prize list: it takes small type when there are many.
int prizeColumns(const common::RegistreCursa& record)
{
    int count = 1;
    for (const racedata::PassFields& special : racedata::passFields)
        count += isHeld(record, special.kind);
    for (const racedata::MarkedClassification& marked : racedata::markedClassifications)
        count += marked.isHeld(record);
    return count;
}

// How each report looks: type, lines and margin on paper; type in the editor; format in the word processor.

ReportLook usual(const ClassifiedRace& race)
{
    const TypeSizes sizes = sizesOf(race);
    return {{sizes.print, 58}, rules::oneRowForATeam.holdsFor(race.kind) ? 8 : sizes.editor, documentOf(race)};
}

ReportLook twoColumns(const ClassifiedRace& race)
{
    return {{.fontSize = 7, .linesPerPage = 85, .form = printing::PrintForm::plain}, 7,
        formats::ClasComp(race.kind.category)};
}

ReportLook official(const ClassifiedRace& race)
{
    const auto look = [](double print, double editor, const printing::DocumentFormat& document) {
        return ReportLook{{.fontSize = print, .linesPerPage = 56, .official = true}, editor, document};
    };
    return race.record.byPrintedTeam(look(7.8, 8.75, formats::FormateixActa), look(7, 7.5, formats::FormateixActa2),
        look(7.8, 8, formats::FormateixActa));
}

ReportLook prizes(const ClassifiedRace& race)
{
    return {{race.record.byPrintedTeam(9.0, 8.0, 9.0), 58, 12}, usual(race).editorSize};
}

ReportLook teamPrizes(const ClassifiedRace& race)
{
    ReportLook look = prizeColumns(race.record) > 5 ? ReportLook{{8, 58}, 8.75} : usual(race);
    look.document = formats::FormateixInsComp;
    return look;
}

template <int PrintSize, int Lines, int Margin>
ReportLook fixed(const ClassifiedRace&)
{
    return {{PrintSize, Lines, Margin}, 10};
}

ReportLook joinedUci(const ClassifiedRace& race)
{
    ReportLook look = usual(race);
    look.print.fontSize = 10;
    return look;
}

ReportLook meeting(const ClassifiedRace&)
{
    return {{.fontSize = 8, .linesPerPage = 65, .official = true}, 8.75, formats::FormateixActa};
}

/// Which of the `Needs` the race meets.
int needsMetBy(const ClassifiedRace& race)
{
    const bool shortReports = rules::oneRowForATeam.holdsFor(race.kind) || rules::isDownhill.holdsFor(race.kind);
    return (rules::byPoints.holdsFor(race.kind) ? 0 : times) | (shortReports ? 0 : fullReports)
        | (hasLegs(race.sport) ? 0 : oneSport) | (isReportedTogether(race.kind) ? joinedRaces : 0)
        | (rules::withTeamBreakdown.holdsFor(race.kind) ? teamBreakdown : 0)
        | (race.record.modeClasEquips != 0 ? secondTeams : 0) | (race.record.senseClasEquips == 0 ? rankedTeams : 0);
}

/// One list of teams for all races of the event; else each race has ranked its own.
bool teamsAreOfEvent(const ClassifiedRace& race)
{
    return !common::countsFirstRiders(common::TeamRule(race.record.modeEquips));
}

}

const std::vector<ReportEntry>& reportEntries()
{
    using S = ReportSource;
    using R = Report;
    constexpr bool rule = true;
    // clang-format off
    static const std::vector<ReportEntry> entries = {
        {0, text::classificacioEnPantalla, S::onScreen, R::categories, nothing, usual},
        {1, text::classificacioEnPantallaFormatUci, S::onScreenUci, R::categories, nothing, usual},
        {2, text::classificacioGeneralReduida, S::file, R::generalReduida, nothing, usual},
        {3, text::classificacioGeneral, S::file, R::general, nothing, usual},
        {4, text::classificacioGeneralUci, S::file, R::uci, times | oneSport, usual},
        {5, text::classificacioGeneralUciReduida, S::file, R::uciReduida, times | oneSport, usual},
        {7, text::classificacioPorEquips, S::file, R::equips, fullReports | rankedTeams, usual, rule},
        {8, text::desglossamentClassificacioPerEquipsBtt, S::teamBreakdown, R::equips, fullReports | teamBreakdown | rankedTeams, usual},
        {9, text::podiums, S::file, R::podiums, fullReports, usual},
        {10, text::resumEnDosColumnes, S::file, R::dosColumnes, fullReports | oneSport, twoColumns},
        {12, text::actaDeLaCursa, S::file, R::acta, nothing, official, rule},
        {14, text::premisClassificacioGeneral, S::file, R::premis, nothing, prizes, rule},
        {15, text::premisGeneralsPerEquip, S::prizesByTeam, R::premis, fullReports, teamPrizes},
        {16, text::passosClassificacionsEspecials, S::file, R::passos, fullReports | oneSport, fixed<10, 58, 12>},
        {17, text::classificacionsEspecials, S::file, R::especials, fullReports | oneSport, fixed<10, 58, 11>},
        {18, text::faxDeLaTorv, S::file, R::fax, fullReports, fixed<12, 58, 0>},
        {20, text::classificacioGeneralTotal, S::total, R::general, fullReports | joinedRaces, fixed<10, 61, 0>, rule},
        {21, text::classificacioGeneralUciTotal, S::totalUci, R::uci, fullReports | joinedRaces, joinedUci},
        {24, text::actaReunioVariesTascor, S::meeting, R::acta, fullReports | joinedRaces, meeting, rule},
        {26, text::secondTeamClassification, S::file, R::equips2, secondTeams, usual, rule},
        {27, text::secondTeamBreakdown, S::teamBreakdown, R::equips2, secondTeams, usual},
    };
    // clang-format on
    return entries;
}

Offer offerOf(const ReportEntry& entry, const ClassifiedRace& race)
{
    const int missing = entry.needs & ~needsMetBy(race);
    return missing & secondTeams ? Offer::hidden : missing ? Offer::closed : Offer::open;
}

QString nameOf(const ReportEntry& entry, const ClassifiedRace& race, const QString& onScreen)
{
    const QString caption = platform::caption(entry.caption.in(race.language));
    if (entry.isOfScreen()) // "Classificació general (en pantalla)": the head of a page has no room for the word twice
        return onScreen + " (" + caption.section(u' ', 1).simplified() + u')';
    QString name = caption;
    const bool isOfTeams = entry.report == Report::equips || entry.report == Report::equips2;
    const bool isOfEvent = entry.isOfEvent() || (isOfTeams && teamsAreOfEvent(race));
    if (race.race > 0 && !isOfEvent)
        name += " - " + racedata::nameOfRace(race.record, race.kind, race.race, race.language);
    // What is won on the way is everybody's.
    const bool isOfAll = entry.report == Report::passos || entry.report == Report::especials;
    if (const QString chosen = nameOfThoseChosen(race.record, race.language); !chosen.isEmpty() && !isOfAll)
        name += " - " + chosen;
    return name;
}

QString pathOf(const ReportEntry& entry, const ClassifiedRace& race, const common::Folders& folders)
{
    const auto named = [&](const QString& name) { return platform::joined(folders.impresio, name); };
    switch (entry.source) {
    case ReportSource::file:
        return printing::fileOf(
            entry.report == Report::general && rules::isDownhill.holdsFor(race.kind) ? Report::descensos : entry.report,
            race, folders)
            .path;
    case ReportSource::teamBreakdown:
        return named(
            entry.report == Report::equips2 ? "Clasificacion-Equipos-BTT-2.txt" : "Clasificacion-Equipos-BTT.txt");
    case ReportSource::onScreen:
    case ReportSource::onScreenUci:
        return printing::fileOf(Report::categories, race, folders).path;
    case ReportSource::prizesByTeam:
        return named(files::prizesByTeam);
    case ReportSource::total:
    case ReportSource::meeting:
        return named("Clasificacion-General-BTT.txt");
    case ReportSource::totalUci:
        return named("Clasificacion-General-UCI-BTT.txt");
    }
    return {};
}

namespace {

/// One of its two team classifications; nothing where no team is ranked.
QStringList teamsOf(const ClassifiedRace& race, Report report)
{
    if (!printing::hasTeamsToList(race, report))
        return {};
    printing::LotInformes lot;
    escriureClassificacioEquips(lot, race);
    escriureClassificacioEquipsEtapa(lot, race);
    escriureClassificacioEquips2(lot, race);
    return lot.lines(report);
}

}

QStringList reportOf(const ResultList& list, const ClassifiedRace& race, const std::vector<racedata::Rider>& riders)
{
    const QStringList heading = {' ' + race.record.titolCursa, ' ' + race.record.dataCursa, ""};
    if (list.kind == ResultKind::teams || list.kind == ResultKind::secondTeams) {
        const QStringList teams = teamsOf(race, list.kind == ResultKind::teams ? Report::equips : Report::equips2);
        return teams.isEmpty() ? teams : heading + teams;
    }
    if (riders.empty())
        return {};
    printing::LotInformes lot;
    Report report = Report::categories;
    if (list.kind == ResultKind::special) {
        report = Report::especials;
        escriureClassificacioPunts(lot, race, {list.special, riders});
    } else {
        escriureNoClassificats(lot, race, riders, report);
    }
    return heading + lot.lines(report);
}

QStringList prizesByTeam(const std::vector<ClassifiedRace>& races, const platform::Database& database)
{
    const printing::RidersByTeam event = ridersByTeam(races, database);
    return event.riders.empty() ? QStringList() : printing::escriureLlistatPremis(event, printing::PrizesOf::race);
}

namespace {

struct Joining {
    ReportSource source;
    Report ofRace;
    int leftOut; ///< first lines of each race's report
    Title firstTitle; ///< closes the heading of race 1
    Title title; ///< of the others
    Title meetingTitle; ///< begins the heading in meetings, whose races have no laps of their own
    const char* beforeNumber;
    const char* afterNumber;
    int rule;
};

const Joining joinings[] = {
    {ReportSource::total, Report::generalCursa, 2, Title::afterLapsOfFirstRace, Title::afterLaps, Title::classification,
        " : ", "  ", 43},
    {ReportSource::totalUci, Report::uciCursa, 1, Title::afterLaps, Title::afterLaps, Title::classificationNumber, "  ",
        "  ", 43},
    {ReportSource::meeting, Report::actaCursa, 1, Title::afterLaps, Title::afterLaps, Title::classificationNumber, "",
        "", 106},
};

QStringList headingOf(const ClassifiedRace& race, const Joining& joining)
{
    const int number = std::max(race.race, 1);
    if (rules::racesHaveOwnTypes.holdsFor(race.kind))
        return {' ' + race.titles[joining.meetingTitle] + joining.beforeNumber + QString::number(number)
                + joining.afterNumber + race.titles[Title::afterRaceNumber],
            printing::posaGuions(2, joining.rule)};
    const Title closing = number == 1 ? joining.firstTitle : joining.title;
    return {' ' + race.titles[Title::classification] + " : "
        + platform::decimalText(race.record.grup(number).voltes, u',') + "  " + race.titles[closing]};
}

/// "  Data : 19/04/26 ...": what the official report of a meeting begins with.
QStringList meetingHeading(const ClassifiedRace& race)
{
    return QStringList{QString(44, u' ') + race.titles[Title::officialReport], ""} + printing::officialEvent(race)
        + QStringList{""};
}

/// Nothing where another classification has replaced the race's report since.
QStringList linesOf(
    Report report, const ClassifiedRace& race, const printing::WrittenReports& written, const common::Folders& folders)
{
    return written.lines(race.folder, race.race, printing::fileOf(report, race, folders).path);
}

/// The teams of the event. Its races share their files: it is one of them that has written each.
QStringList teamsOfEvent(ReportSource source, const std::vector<ClassifiedRace>& races,
    const printing::WrittenReports& written, const common::Folders& folders)
{
    if (source != ReportSource::meeting && rules::racesHaveOwnTypes.holdsFor(races.front().kind))
        return {};
    std::vector<Report> reports = {Report::equips};
    if (source == ReportSource::total)
        reports.push_back(Report::equips2);
    QStringList lines;
    for (const Report report : reports) {
        for (const ClassifiedRace& race : races)
            lines += linesOf(report, race, written, folders);
        lines += QStringList{"", ""};
    }
    return lines;
}

}

QStringList joinedReport(ReportSource source, const std::vector<ClassifiedRace>& races, const common::Folders& folders)
{
    const Joining& joining = platform::rowOf(joinings, source, &Joining::source);
    const ClassifiedRace& event = races.front();
    const auto written = printing::WrittenReports::read(folders);
    // The general classification of a race has its teams in it, its official report has not.
    const bool listsOwnTeams = source == ReportSource::meeting && !teamsAreOfEvent(event);
    QStringList ofRaces;
    QStringList end;
    bool isWhole = true;
    for (const ClassifiedRace& race : races) {
        const QStringList lines = linesOf(joining.ofRace, race, written, folders);
        isWhole = isWhole && !lines.isEmpty();
        if (lines.isEmpty())
            continue;
        ofRaces += headingOf(race, joining);
        if (source == ReportSource::meeting)
            ofRaces += "";
        ofRaces += lines.mid(joining.leftOut) + QStringList{"", ""};
        if (listsOwnTeams)
            (races.size() > 1 ? ofRaces : end) += teamsOf(race, Report::equips) + QStringList{""};
    }
    if (ofRaces.isEmpty())
        return {};

    if (isWhole && teamsAreOfEvent(event))
        end += teamsOfEvent(source, races, written, folders);
    // What the commissaires have added to the official report.
    if (source == ReportSource::meeting)
        end += QStringList{"", ""} + platform::linesIn(platform::joined(event.folder, files::officialRemarks));
    const QStringList heading = source == ReportSource::meeting
        ? meetingHeading(event)
        : QStringList{' ' + event.titles[Title::race] + " : " + event.record.titolCursa, ""};
    if (end.join("").trimmed().isEmpty())
        return heading + ofRaces;
    // The official report ends on a page of its own.
    return heading + ofRaces + (source == ReportSource::meeting ? QStringList{"", "/", ""} : QStringList{""}) + end;
}

}
