#include "challenge/reports/report_run.h"

#include "challenge/kind_rules.h"
#include "challenge/lists/team_lists.h"
#include "challenge/reports/general_list.h"
#include "challenge/reports/report_header.h"
#include "challenge/reports/special_reports.h"
#include "challenge/reports/team_reports.h"
#include "challenge/reports/two_column_lists.h"
#include "challenge/texts.h"
#include "platform/text/numbers.h"
#include "printing/official/acta.h"

#include <cmath>

namespace challenge {

using common::Title;

namespace {

QString printedTitle(const ListEntry& entry, const StandingsPaper& paper)
{
    if (entry.isGeneral())
        return entry.titleIn(paper.language) + "  " + Jersey::parse(paper.settings().maillotGeneral).name;
    return entry.isOfShortCourse() ? entry.title + " - " + text::cursaCurta.in(paper.language) : entry.title;
}

/// It stands among the special classifications instead.
bool hasItsOwnJersey(const ListEntry& entry, const StandingsPaper& paper)
{
    const auto category = categoryWithJersey(paper);
    return category && entry.kind == ListEntry::Kind::category && entry.selection.course == Course::any
        && entry.selection.categories == category->categories;
}

std::vector<ListEntry> printedEntries(const StandingsPaper& paper)
{
    std::vector<ListEntry> entries;
    for (const ListEntry& entry : listEntries(paper.settings(), paper.divided.record, paper.selections))
        std::ranges::copy(paper.listsOf(entry), std::back_inserter(entries));
    return entries;
}

void addRiders(LotInformesChallenge& lot, const StandingsPaper& paper)
{
    beginTwoColumnLists(lot, paper);
    std::vector<PrintedList> lists;
    bool isShortCourse = false;
    for (const ListEntry& entry : printedEntries(paper)) {
        const RiderList riders = seleccionaClassificats(paper.standings, entry.selection);
        if (riders.empty() && entry != paper.general())
            continue;
        if (entry.isOfShortCourse() && !std::exchange(isShortCourse, true)) {
            const QString rule(92, u'=');
            lot[Report::general] << "" << rule << QString(37, u' ') + text::cursaCurta.in(paper.language) << rule << "";
        }
        const Strand strand = entry.selection.strand;
        lists.push_back({printedTitle(entry, paper), rowsOf(paper, riders, strand), strand, entry.isGeneral()});
        addTwoColumnLists(lot, paper, entry, lists.back());
        if (!hasItsOwnJersey(entry, paper))
            llistatGeneral(lot, paper, lists.back());
        if (entry.isGeneral())
            lot.jerseys.handOut(
                {1, Jersey::parse(paper.settings().maillotGeneral).name}, paper.titles[Title::generalLeader], riders);
    }
    llistatActaIPremis(lot, paper, lists);
}

QStringList llistatMaillots(const Jerseys& jerseys, const StandingsPaper& paper)
{
    const int most = paper.settings().maxMaillots;
    if (most == 0)
        return {};
    return QStringList{"", u' ' + paper.titles[Title::jerseyWearers], printing::posaGuions(1, 92)}
    + jerseys.lines(most);
}

void addClosingLines(LotInformesChallenge& lot, const StandingsPaper& paper)
{
    if (paper.isByTime())
        lot.add(generalReports, llistatMaillots(lot.jerseys, paper));
    if ((paper.isByTime() || paper.record.isStageRace()) && !rules::withoutOrderOfTeams.holdsFor(paper.kind))
        lot.add(generalReports, llistatOrdreEquips(paper));

    if (lot.totalPremis > 0) {
        const QString total = platform::decimalText(std::round(lot.totalPremis * 100) / 100, u',');
        lot.add(std::array{Report::prizes, Report::official},
            {"", u' ' + paper.titles[Title::totalPrizes] + " : " + total + " €"});
    }
    if (paper.officialRemarks)
        lot[Report::official] << ""
                              << "" << *paper.officialRemarks;
}

}

LotInformesChallenge classificaGeneral(const StandingsPaper& paper)
{
    LotInformesChallenge lot;
    impCapsal(lot, paper);
    constexpr std::array withRaces = {Report::general, Report::ties};
    if (!paper.isByTime())
        lot.add(withRaces, escriuLlistaProves(paper));
    addRiders(lot, paper);
    if (!paper.isByTime() && paper.record.racesThatCount(paper.races()) < paper.races())
        lot.add(withRaces, {scoringLine(paper, paper.races())}); // for the teams they all do
    if (hasTeamClassification(paper.settings(), paper.record, TeamTable::first))
        llistatEquips(lot, paper);
    if (hasTeamClassification(paper.settings(), paper.record, TeamTable::second))
        llistatEquips2(lot, paper);
    escriuClassificacionsEspecials(lot, paper);
    lot[Report::official] = printing::withoutEmptyPage(lot[Report::official]);
    addClosingLines(lot, paper);
    return lot;
}

printing::ReportSet classificaGeneral(
    const common::Series& series, const Standings& standings, const ReportOptions& options)
{
    StandingsPaper paper = StandingsPaper::read(series, standings, options);
    LotInformesChallenge lot = classificaGeneral(paper);
    if (options.race > 0 && paper.hasSeveralGenerals()) { // what is signed has them all, whichever is looked at
        paper.options.race = 0;
        lot[Report::official] = classificaGeneral(paper)[Report::official];
    }
    printing::ReportSet set(series.installation().folders(), "standings", series.folder());
    for (size_t report = 0; report < reportCount; ++report)
        set.add(fileOf(Report(report)), lot[Report(report)]);
    return set;
}

}
