#include "challenge/reports/report_menu.h"

#include "challenge/lists/special_lists.h"
#include "challenge/texts.h"
#include "printing/classification/team_lists.h"
#include "results/event_results.h"
#include "results/reports/riders_by_team.h"
#include "results/texts.h"
#include "setup/texts.h"

namespace challenge {

using printing::ReportLook;
using namespace printing::formats;

namespace {

ReportLook look(
    double size, int lines, double margin, double editorSize, printing::DocumentFormat document = Formateix1)
{
    return {{.fontSize = size, .linesPerPage = lines, .leftMargin = margin}, editorSize, document};
}

struct TypeStep {
    int fromRaces;
    double size;
    int lines;
    double editorSize;
};
// clang-format off
constexpr TypeStep plainSteps[] = {{0, 10, 61, 9.75}, {4, 9, 66, 9.75}, {5, 9, 66, 8.75}, {9, 8, 75, 8.75},
    {10, 8, 75, 7.75}, {13, 7, 86, 7.75}, {14, 7, 86, 6.75}};
constexpr TypeStep licenceSteps[] = {{0, 10, 61, 9.75}, {4, 9, 66, 8.75}, {7, 8, 75, 8.75}, {9, 8, 75, 7.75},
    {10, 7, 86, 7.75}, {13, 6, 106, 6.75}};
constexpr std::pair<int, printing::DocumentFormat> documentSteps[] = {{5, Formateix1_9}, {8, Formateix1_8},
    {11, Formateix1_7}, {15, Formateix1_6}, {20, Formateix1_5}, {27, Formateix1_4}, {38, Formateix1_max}};
// clang-format on

/// Beside those of the general, the categories and the regularity.
int kindsOfPrizes(const Standings& standings)
{
    const common::RegistreChallenge& settings = standings.settings;
    const auto isPaid = [&](Special kind) { return kind != Special::regularitat && isHeld(settings, kind); };
    return int(std::ranges::count_if(allSpecials, isPaid)) + settings.nomPrimer1.startsWith(u'*')
        + settings.nomPrimer2.startsWith(u'*') + standings.pays(&RiderStanding::premiDieta)
        + standings.pays(&RiderStanding::premiDieta2);
}

}

// clang-format off
const std::vector<ReportEntry>& reportEntries()
{
    using enum ReportEntry::Source;
    using enum ReportEntry::Widens;
    constexpr bool ruled = true;
    static const ReportLook usual = look(10, 61, 12, 9.75);
    static const std::vector<ReportEntry> table = {
        {1, {text::classificacioEnPantallaPerPunts, text::classificacioEnPantallaPerTemps}, onScreen, Report::general, usual, plain},
        {2, {text::classificacioPantallaPuntsFormatUci, text::classificacioPantallaTempsFormatUci}, onScreen, Report::generalUci, usual, withLicences},
        {3, {text::classificacioEnPantallaPerDesempats}, onScreen, Report::ties, usual},
        {4, {text::classificacioPantallaDesempatsFormatUci}, onScreen, Report::tiesUci, look(9, 61, 12, 8.75, Formateix1_7)},

        {6, {text::classificacioGeneralPerPunts, text::classificacioGeneralPerTemps}, written, Report::general, usual, plain, ruled},
        {7, {text::classificacioGeneralPerPuntsReduida, text::classificacioGeneralPorTempsReduida}, written, Report::reduced, usual, plain},
        {8, {text::classificacioGeneralPerPuntsFormatUci, text::classificacioGeneralPerTempsFormatUci}, written, Report::generalUci, usual, withLicences},
        {9, {text::classificacioGeneralPuntsFormatoUci, text::classificacioGeneralTempsFormatUci}, written, Report::reducedUci, usual, withLicences},
        {10, {text::classificacioGeneralPerDesempats}, written, Report::ties, look(10, 61, 0, 9.75)},
        {11, {text::classificacioGeneralDesempatsFormatUci}, written, Report::tiesUci, look(9, 66, 12, 8.75, Formateix1_7)},

        {13, {text::classificacioPorEquips}, written, Report::teams, look(9, 66, 12, 9.75), never, ruled},
        {14, {text::classificacionsEspecials}, written, Report::specials, look(9, 66, 12, 10)},
        {15, {text::podiums}, written, Report::podiums, look(9, 66, 12, 10)},
        {16, {text::resumPerAPremsa}, pressSummary, Report::summary, look(7, 89, 0, 7)},
        {17, {text::clasificacioGeneralEsDosColumnas}, written, Report::byPlace, look(8, 78, 0, 7, Formateix1_7)},
        {18, {text::clasificacioOrdenadaPerDorsal}, written, Report::byBib, look(8, 78, 0, 7, Formateix1_7)},

        {20, {text::repartimentDePremisALaChallenge}, written, Report::prizes, look(9, 66, 12, 9), never, ruled},
        {21, {text::repartimentPremisEquipsChallenge}, ReportEntry::Source::prizesByTeam, Report::prizes, look(9, 61, 0, 9, Formateix1_7)},
        {22, {text::actaDeLaChallenge}, written, Report::official, look(8, 75, 12, 8, FormateixActa)},

        {24, {text::segonaClassificacioPerEquips}, written, Report::secondTeams, look(9, 66, 12, 9.75), never, ruled},
    };
    return table;
}
// clang-format on

std::optional<TeamTable> teamTableOf(Report report)
{
    return report == Report::teams      ? std::optional(TeamTable::first)
        : report == Report::secondTeams ? std::optional(TeamTable::second)
                                        : std::nullopt;
}

QString ReportEntry::caption(const common::RegistreChallenge& settings, platform::Language language) const
{
    if (settings.tipus == u"vuelta" && report == Report::prizes)
        return (source == Source::written ? text::repartimentDePremisALaVolta : text::repartimentPremisEquipsVolta)
            .in(language);
    if (settings.tipus == u"vuelta" && report == Report::official)
        return text::actaDeLaVolta.in(language);
    return (settings.isByTime() ? captions.byTime : captions.byPoints).in(language).trimmed();
}

bool ReportEntry::isOffered(const StandingsPaper& paper) const
{
    const auto table = teamTableOf(report);
    return !table || hasTeamClassification(paper.settings(), paper.record, *table);
}

bool ReportEntry::hasGeneral() const
{
    return report != Report::specials && source != Source::prizesByTeam && !teamTableOf(report);
}

ReportLook ReportEntry::lookFor(const StandingsPaper& paper) const
{
    ReportLook result = look;
    if (source == Source::written && report == Report::general) {
        result.print.form = printing::PrintForm::plain;
        result.document = paper.isByTime() ? Formateix1 : Formateix;
    }
    if (source == Source::onScreen && report == Report::ties && paper.isByTime())
        result.editorSize = 10.75;
    if (source == Source::pressSummary)
        result.document = ClasComp(paper.kind.category);
    if (source == Source::prizesByTeam && kindsOfPrizes(paper.standings) > 5) {
        result.print.fontSize = 8;
        result.editorSize = 8.75;
    }
    if (widens == Widens::never || paper.isByTime())
        return result;
    for (const TypeStep& step : widens == Widens::plain ? std::span<const TypeStep>(plainSteps) : licenceSteps)
        if (paper.races() >= step.fromRaces) {
            result.print.fontSize = step.size;
            result.print.linesPerPage = step.lines;
            result.editorSize = step.editorSize;
        }
    for (const auto& [fromRaces, format] : documentSteps)
        if (paper.races() >= fromRaces)
            result.document = format;
    return result;
}

QStringList ajuntaResums(const QStringList& stage, const QStringList& general)
{
    const QString filler = QString(66, u' ') + "¦";
    QStringList lines;
    for (qsizetype line = 0; line < std::max(stage.size(), general.size()); ++line)
        lines << stage.value(line, filler) + u' ' + general.value(line);
    return lines;
}

QStringList prizesByTeam(const StandingsPaper& paper, const common::Series& series)
{
    printing::RidersByTeam all{
        paper.record, paper.settings(), paper.kind, paper.titles, series.folder(), {}, {}, {}, paper.language};
    const auto order = keysOf<RiderStanding>(common::Ordering::parse("dorsal,club,cognom1,cognom2,nom"));
    for (const auto& rider : ranked(
             paper.standings.riders, [](const RiderStanding&) { return true; }, order)) {
        all.riders.push_back(*rider.entry);
        for (const RiderResult& result : rider->results)
            all.stagePrizes[rider->id] += result.prizeTenths / 10;
    }
    all.teams.assign(paper.standings.teams.begin(), paper.standings.teams.end());
    if (paper.isByTime())
        for (const CountedRace& counted : paper.standings.races) {
            const common::Race stage(series.installation(), series.file(counted.name));
            results::EventResults results(stage);
            results.read();
            results::addPrizes(all.teams, results::ridersByTeam(results.races(), stage.database()).teams);
        }
    return printing::escriureLlistatPremis(all, printing::PrizesOf::series);
}

}
