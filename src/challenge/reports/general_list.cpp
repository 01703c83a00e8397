#include "challenge/reports/general_list.h"

#include "challenge/kind_rules.h"
#include "challenge/reports/exports.h"
#include "challenge/reports/list_columns.h"
#include "printing/podium.h"

#include <unordered_set>

namespace challenge {

using common::Title;
using enum printing::Fit;

namespace {

constexpr size_t podium = 3;

size_t rowsIn(Report report, const StandingsPaper& paper, bool isGeneral)
{
    if (report == Report::summary && isGeneral)
        return rules::withShortStandingsSummary.holdsFor(paper.kind) ? 10 : 40;
    const bool isShort = report == Report::summary || report == Report::reduced || report == Report::reducedUci;
    return isShort && !isGeneral ? podium : allRows;
}

QStringList podiumOf(const StandingsPaper& paper, const PrintedList& list)
{
    if (list.rows.empty())
        return {};
    QStringList lines = {titleLine(paper, Title::classificationOfRace, list.title), printing::posaGuions(1, 64)};
    for (const ListRow& row : std::span(list.rows).first(printing::onPodium(list.rows, &ListRow::place))) {
        if (!paper.isByTime() && pointsIn(row.rider, row.strand) <= 0)
            break; // the riders behind him have none either
        const auto mark = [](const ListRow& own) { return own.tied ? QStringLiteral("*") : QString(); };
        const ListColumns columns
            = {{1, 3, figures, show::place}, {1, row.tied, words, mark}, {1, 4, figures, show::bib},
                {2, 25, words, show::name}, {1, 25, words, show::stored<&RiderStanding::publicitat>}};
        lines << rowOf(columns, row);
    }
    return lines;
}

using Riders = std::unordered_set<const RiderStanding*>;

/// Who has left the series, or stands in no list, keeps the allowance for those who are entered.
void llistatDietes(LotInformesChallenge& lot, const StandingsPaper& paper, const Riders& listed)
{
    const auto isPaid = [&](const RiderStanding& rider) { return !listed.contains(&rider) && prizeSum(rider) > 0; };
    const auto rows = rowsOf(
        paper, ranked(paper.standings.riders, isPaid, keysOf<RiderStanding>(common::Ordering::parse("dorsal"))));
    if (rows.empty())
        return;
    lot[Report::prizes] << linesOf(columnsWithoutPlace(paper), rows) << "";
    for (const ListRow& row : rows)
        lot.totalPremis += prizeSum(row.rider);
}

/// A series by time has only its general in the spreadsheet.
bool goesIntoSpreadsheet(const StandingsPaper& paper, const PrintedList& list)
{
    const QString title = list.title.trimmed();
    return !paper.isByTime() || title.startsWith(generalTitle) || title.endsWith("GENERAL")
        || title.endsWith("General");
}

}

QStringList listBlock(Report report, const StandingsPaper& paper, const PrintedList& list)
{
    return listHeading(report, paper, list.title)
        + linesOf(
            listColumns(report, paper, list.strand, list.isGeneral), list.rows, rowsIn(report, paper, list.isGeneral))
        + QStringList{""};
}

void llistatGeneral(LotInformesChallenge& lot, const StandingsPaper& paper, const PrintedList& list)
{
    for (const Report report : generalReports)
        lot[report] << listBlock(report, paper, list);
    const bool isLeftOut = paper.isByTime() && list.rows.empty();
    lot[Report::summary] << (isLeftOut ? QStringList{""} : listBlock(Report::summary, paper, list));
    lot[Report::podiums] << podiumOf(paper, list) << "";
    if (goesIntoSpreadsheet(paper, list))
        lot[Report::spreadsheet] << spreadsheetBlock(paper, list.rows);
}

void llistatActaIPremis(LotInformesChallenge& lot, const StandingsPaper& paper, const std::vector<PrintedList>& lists)
{
    const auto generals = std::ranges::count_if(lists, &PrintedList::isGeneral);
    Riders listed;
    for (const PrintedList& list : lists) {
        if (generals > 0 && !list.isGeneral)
            continue;
        if (generals != 1 || paper.options.race > 0) {
            const QString title = titleLine(paper, Title::classification, list.title);
            lot[Report::official] << "" << title;
            if (!paper.isByTime())
                lot[Report::prizes] << title;
        }
        for (const Report report : {Report::official, Report::prizes})
            lot[report] << listHeading(report, paper, list.title)
                        << linesOf(listColumns(report, paper, list.strand, list.isGeneral), list.rows);
        lot[Report::prizes] << "";
        for (const ListRow& row : list.rows)
            if (listed.insert(&row.rider).second)
                lot.totalPremis += prizeSum(row.rider);
    }
    if (paper.options.race == 0)
        llistatDietes(lot, paper, listed);
    if (!lists.empty())
        lot[Report::official] << ""
                              << "/" << QString(15, u' ') + paper.titles[Title::otherClassifications] << "";
}

}
