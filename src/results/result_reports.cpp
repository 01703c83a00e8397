#include "results/result_reports.h"

#include "common/stored_names.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/paths.h"
#include "printing/race/classification_blocks.h"
#include "printing/race/team_lists.h"
#include "printing/report_lines.h"
#include "printing/texts.h"
#include "racedata/ranking/ranking.h"
#include "results/kind_rules.h"
#include "results/texts.h"
#include "setup/texts.h"

#include <algorithm>

namespace results {

using common::Sport;
using printing::ClassifiedRace;
using printing::Report;
namespace formats = printing::formats;

const std::vector<ReportEntry>& reportEntries()
{
    using S = ReportSource;
    constexpr bool rule = true;
    static const std::vector<ReportEntry> entries = {
        {0, text::classificacioEnPantalla, text::classificacioGeneral, S::onScreen},
        {1, text::classificacioEnPantallaFormatUci, text::classificacioGeneral, S::onScreenUci},
        {2, text::classificacioGeneralReduida, text::classificacioGeneral, S::file, Report::generalReduida},
        {3, text::classificacioGeneral, text::classificacioGeneral, S::file, Report::general},
        {4, text::classificacioGeneralUci, text::classificacioGeneralUci, S::file, Report::uci},
        {5, text::classificacioGeneralUciReduida, text::classificacioGeneralUci, S::file, Report::uciReduida},
        {7, text::classificacioPorEquips, text::generalDelsEquips, S::file, Report::equips, rule},
        {8, text::desglossamentClassificacioPerEquipsBtt, text::generalDelsEquips, S::teamBreakdown, Report::equips},
        {9, text::podiums, text::podiums, S::file, Report::podiums},
        {10, text::resumEnDosColumnes, text::resumEnDosColumnes, S::file, Report::dosColumnes},
        {12, text::actaDeLaCursa, text::actaDeLaCursa, S::file, Report::acta, rule},
        {14, text::premisClassificacioGeneral, text::premisClassificacioGeneral, S::file, Report::premis, rule},
        {15, text::premisGeneralsPerEquip, text::premisGeneralsPerEquip, S::prizesByTeam},
        {16, text::passosClassificacionsEspecials, text::passosClassificacionsEspecials, S::file, Report::passos},
        {17, text::classificacionsEspecials, text::generalDeLesClassificacionsEspecials, S::file, Report::especials},
        {18, text::faxDeLaTorv, text::faxDeLaTorv, S::file, Report::fax},
        {20, text::classificacioGeneralTotal, text::classificacioGeneral, S::total, Report::general, rule},
        {21, text::classificacioGeneralUciTotal, text::classificacioGeneral, S::totalUci, Report::uci},
        {24, text::actaReunioVariesTascor, text::actaDeLaCursa, S::meeting, Report::acta, rule},
        {26, text::secondTeamClassification, text::generalDelsEquips, S::file, Report::equips2, rule},
        {27, text::secondTeamBreakdown, text::generalDelsEquips, S::teamBreakdown, Report::equips2},
    };
    return entries;
}

namespace {

using Indexes = std::initializer_list<int>;

bool isOneOf(int index, Indexes indexes)
{
    return std::find(indexes.begin(), indexes.end(), index) != indexes.end();
}

/// Their races are reported one by one and then together.
bool isReportedTogether(const common::RaceKind& kind)
{
    return rules::reportsJoined.holdsFor(kind) || (kind.circuit && rules::reportsJoinedOnCircuit.holdsFor(kind));
}

bool isTriathlon(Sport sport)
{
    return sport == Sport::triathlon || sport == Sport::duathlon;
}

/// Type sizes by what the reports show of a team: club and sponsor need the room.
struct TypeSizes {
    double print;
    double editor;
};

TypeSizes sizesOf(const ClassifiedRace& race)
{
    const bool clubAndSponsor = race.record.modeImpresioEquip == 1;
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
    const int mode = race.record.modeImpresioEquip;
    if (rules::isDownhill.holdsFor(race.kind))
        return mode == 0 ? formats::Formateix2 : formats::Formateix1_7;
    return mode == 1 ? formats::Formateix2 : formats::Formateix1;
}

/// Columns of the prize list: it takes small type when there are many.
int prizeColumns(const common::RegistreCursa& record)
{
    int count = 1;
    for (const QString& held : {record.clasMuntanya, record.clasMetesVolants, record.clasSprintsEspecials,
             record.clasInterVolta, record.clasEspecial})
        count += held == "S";
    for (const QString& name : {record.nomClas1, record.nomClas2, record.nomClas3, record.nomClas4})
        count += name.startsWith(u'*');
    return count;
}

}

Offer offerOf(const ReportEntry& entry, const ClassifiedRace& race)
{
    if (isOneOf(entry.index, {26, 27}) && race.record.modeClasEquips == 0)
        return Offer::hidden;
    const bool short_ = rules::oneRowForATeam.holdsFor(race.kind) || rules::isDownhill.holdsFor(race.kind);
    const bool closed = (isOneOf(entry.index, {4, 5}) && rules::byPoints.holdsFor(race.kind))
        || (isOneOf(entry.index, {20, 21, 24}) && !isReportedTogether(race.kind))
        || (entry.index == 8 && !rules::withTeamBreakdown.holdsFor(race.kind))
        || (isOneOf(entry.index, {7, 8, 9, 10, 15, 16, 17, 18, 20, 21, 24}) && short_)
        || (isOneOf(entry.index, {4, 5, 10, 16, 17}) && isTriathlon(race.sport));
    return closed ? Offer::closed : Offer::open;
}

QString pathOf(const ReportEntry& entry, const ClassifiedRace& race, const common::Folders& folders)
{
    const auto named = [&](const char* name) { return platform::joined(folders.impresio, name); };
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
        return named("Premis_Totals_cursa.txt");
    case ReportSource::total:
    case ReportSource::meeting:
        return named("Clasificacion-General-BTT.txt");
    case ReportSource::totalUci:
        return named("Clasificacion-General-UCI-BTT.txt");
    }
    return {};
}

ReportLook lookOf(const ReportEntry& entry, const ClassifiedRace& race)
{
    const int mode = race.record.modeImpresioEquip;
    const TypeSizes sizes = sizesOf(race);
    ReportLook look;
    look.print = {.title = entry.title.trimmed(), .fontSize = sizes.print, .linesPerPage = 58};
    look.editorSize = rules::oneRowForATeam.holdsFor(race.kind) ? 8 : sizes.editor;
    look.document = documentOf(race);
    const auto set
        = [&](double print, int lines, double margin, double editor, const printing::DocumentFormat& document) {
              look.print.fontSize = print;
              look.print.linesPerPage = lines;
              look.print.leftMargin = margin;
              look.editorSize = editor;
              look.document = document;
          };
    switch (entry.index) {
    case 10:
        set(7, 85, 0, 7, formats::ClasComp(race.kind.category));
        look.plain = true;
        break;
    case 12:
        set(mode == 1 ? 7 : 7.8, 56, 0,
            mode == 0       ? 8.75
                : mode == 1 ? 7.5
                            : 8,
            mode == 1 ? formats::FormateixActa2 : formats::FormateixActa);
        look.print.official = true;
        break;
    case 14:
        set(mode == 1 ? 8 : 9, 58, 12, look.editorSize, formats::Formateix1);
        break;
    case 15:
        if (prizeColumns(race.record) > 5)
            set(8, 58, 0, 8.75, formats::FormateixInsComp);
        look.document = formats::FormateixInsComp;
        break;
    case 16:
        set(10, 58, 12, 10, formats::Formateix1);
        break;
    case 17:
        set(10, 58, 11, 10, formats::Formateix1);
        break;
    case 18:
        set(12, 58, 0, 10, formats::Formateix1);
        break;
    case 20:
        set(10, 61, 0, 10, formats::Formateix1);
        break;
    case 21:
        look.print.fontSize = 10;
        break;
    case 24:
        set(8, 65, 0, 8.75, formats::FormateixActa);
        look.print.official = true;
        break;
    default:
        break;
    }
    return look;
}

QStringList reportOf(const ResultList& list, const ClassifiedRace& race)
{
    const auto riders = ridersOf(list, race);
    const bool second = list.kind == ResultKind::secondTeams;
    printing::LotInformes lot;
    Report report = Report::categories;
    if (list.kind == ResultKind::teams || second) {
        if ((second ? race.secondTeams : race.teams).empty())
            return {};
        report = second ? Report::equips2 : Report::equips;
        escriureClassificacioEquips(lot, race);
        escriureClassificacioEquipsEtapa(lot, race);
        escriureClassificacioEquips2(lot, race);
    } else if (riders.empty()) {
        return {};
    } else if (list.kind == ResultKind::special) {
        report = Report::especials;
        escriureClassificacioPunts(lot, race, {list.special, riders});
    } else {
        escriureNoClassificats(lot, race, riders, report);
    }
    return QStringList{' ' + race.record.titolCursa, ' ' + race.record.dataCursa, ""} + lot.lines(report);
}

QStringList prizesByTeam(const ClassifiedRace& race, const platform::Database& database)
{
    printing::RidersByTeam event;
    event.record = race.record;
    event.challenge = race.challenge;
    event.kind = race.kind;
    event.titles = race.titles;
    event.folder = race.folder;
    event.riders = racedata::readRows<racedata::Rider>(database, tables::riders);
    racedata::sortBy(event.riders, common::Ordering::parse("dorsal,club,cognom1,cognom2,nom"));
    event.teams = racedata::readRows<racedata::Team>(database, tables::teams);
    return printing::escriureLlistatPremis(event, printing::PrizesOf::race);
}

namespace {

struct Joining {
    ReportSource source;
    Report ofRace;
    int leftOut; ///< first lines of each race's report
    int firstTitle; ///< closes the heading of race 1
    int title; ///< of the others
    int meetingTitle; ///< begins the heading in meetings, whose races have no laps of their own
    int meetingClosing;
    int rule;
};

const Joining joinings[] = {
    {ReportSource::total, Report::generalCursa, 2, 134, 108, 137, 108, 43},
    {ReportSource::totalUci, Report::uciCursa, 1, 108, 108, 138, 55, 43},
    {ReportSource::meeting, Report::actaCursa, 1, 108, 108, 138, 55, 106},
};

QStringList linesOf(const QString& path)
{
    return platform::readLines(path).value_or(QStringList());
}

QStringList headingOf(const ClassifiedRace& race, const Joining& joining)
{
    const int number = std::max(race.race, 1);
    if (rules::withSeveralRaces.holdsFor(race.kind))
        return {' ' + race.titles[joining.meetingTitle] + "  " + QString::number(number) + "  "
                + race.titles[joining.meetingClosing],
            printing::posaGuions(2, joining.rule)};
    const int closing = number == 1 ? joining.firstTitle : joining.title;
    return {' ' + race.titles[137] + " : " + platform::decimalText(race.record.grup(number).voltes, u',') + "  "
        + race.titles[closing]};
}

/// "  Data : 19/04/26 ...": what the official report of a meeting begins with.
QStringList meetingHeading(const ClassifiedRace& race)
{
    const common::RegistreCursa& record = race.record;
    const auto& title = race.titles;
    return {QString(44, u' ') + title[178], "", ' ' + title[106] + " : " + record.titolCursa, "",
        printing::posaColumnes(1,
            {{title[59], 22}, {":", 24}, {record.dataCursa, 37}, {title[37], 51}, {":", 53}, {record.codiClase, 66},
                {title[73], 86}, {":", 88}, {record.federacio}}),
        printing::posaColumnes(1,
            {{title[48], 22}, {":", 24}, {record.entitatOrganitzadora, 66}, {title[90], 86}, {":", 88},
                {record.llicenciaClub}}),
        ""};
}

}

QStringList joinedReport(ReportSource source, const std::vector<ClassifiedRace>& races, const common::Folders& folders)
{
    const Joining& joining = *std::find_if(
        std::begin(joinings), std::end(joinings), [&](const Joining& one) { return one.source == source; });
    const ClassifiedRace& event = races.front();
    QStringList report = source == ReportSource::meeting
        ? meetingHeading(event)
        : QStringList{' ' + event.titles[170] + " : " + event.record.titolCursa, ""};

    bool whole = true;
    for (const ClassifiedRace& race : races) {
        const QStringList lines = linesOf(printing::fileOf(joining.ofRace, race, folders).path);
        whole = whole && !lines.isEmpty();
        if (lines.isEmpty())
            continue;
        report += headingOf(race, joining);
        if (source == ReportSource::meeting)
            report += "";
        report += lines.mid(joining.leftOut) + QStringList{"", ""};
    }

    QStringList end;
    const bool withTeams = source == ReportSource::meeting || !rules::withSeveralRaces.holdsFor(event.kind);
    if (whole && withTeams) {
        end += linesOf(printing::fileOf(Report::equips, event, folders).path) + QStringList{"", ""};
        if (source == ReportSource::total)
            end += linesOf(printing::fileOf(Report::equips2, event, folders).path) + QStringList{"", ""};
    }
    // What the commissaires have added to the official report.
    if (source == ReportSource::meeting)
        end += QStringList{"", ""} + linesOf(platform::joined(event.folder, "Impracta.txt"));
    if (end.join("").trimmed().isEmpty())
        return report;
    // The official report ends on a page of its own.
    report += source == ReportSource::meeting ? QStringList{"", "/", ""} : QStringList{""};
    return report + end;
}

}
