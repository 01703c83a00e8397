#include "challenge/reports/two_column_lists.h"

#include "challenge/kind_rules.h"
#include "challenge/reports/list_columns.h"
#include "printing/two_halves.h"

namespace challenge {

using common::Title;
using enum printing::Fit;

namespace {

constexpr int halfWidth = 59;

/// Leaders, and everybody in races by laps, have their time, the others their gap.
QString timeOrGap(const ListRow& row)
{
    if (row.place == 1 || rules::withTimesInTwoColumns.holdsFor(row.paper.kind))
        return row.rider.tempsTotal;
    const auto gap = racedata::Gap::between(row.leader.tempsTotal, row.rider.tempsTotal);
    return printing::gapWithLetter(gap.text, gap.unit);
}

ListColumns columnsOf(Report report, bool byTime)
{
    const ListColumns numbers = report == Report::byPlace
        ? ListColumns{{0, 3, figures, show::place}, {1, 4, figures, show::bib}}
        : ListColumns{{0, 4, figures, show::bib}, {1, 3, figures, show::place}};
    return numbers
        + ListColumns{{1, 18, words, show::name}, {1, byTime ? 1 : 5, words, show::stored<&RiderStanding::categoria>},
            {2, 17, words, show::stored<&RiderStanding::publicitat>},
            {2, byTime ? 9 : 5, figures, byTime ? timeOrGap : show::points}};
}

QStringList titlesOf(Report report, const StandingsPaper& paper)
{
    const auto& titles = paper.titles;
    const bool byTime = paper.isByTime();
    const bool byPlace = report == Report::byPlace;
    const QString category = titles[Title::categoryColumn];
    const QString half = printing::posaColumnes(1,
        {{titles[byPlace ? Title::placeColumn : Title::bibColumn], 5},
            {titles[byPlace ? Title::bibColumn : Title::placeColumn], 9}, {titles[Title::nameColumn], 28},
            {byTime ? category.left(1) : category, byTime ? 31 : 35}, {titles[Title::sponsorColumn], byTime ? 52 : 56},
            {titles[byTime ? Title::time : Title::pts]}});
    const QString rule = printing::posaGuions(1, halfWidth);
    return {half.leftJustified(halfWidth + 1) + "¦" + half, rule + "¦" + rule};
}

}

void beginTwoColumnLists(LotInformesChallenge& lot, const StandingsPaper& paper)
{
    const QString name = u' ' + paper.settings().nameWithoutNumber();
    const QString races = QString::number(paper.races()) + "  "
        + paper.titles[paper.isByTime() ? Title::stages : Title::afterRaceNumber];
    lot[Report::byPlace] << name << "" << titleLine(paper, Title::byPlace, races);
    lot[Report::byBib] << name << "" << titleLine(paper, Title::byBib, races);
}

void addTwoColumnLists(
    LotInformesChallenge& lot, const StandingsPaper& paper, const ListEntry& entry, const PrintedList& list)
{
    const QString heading = titleLine(paper, paper.isByTime() ? Title::classification : Title::categories,
        entry.isGeneral() ? entry.titleIn(paper.language) : list.title);
    std::vector<const ListRow*> rows;
    for (const ListRow& row : list.rows)
        rows.push_back(&row);
    for (const Report report : {Report::byPlace, Report::byBib}) {
        if (report == Report::byBib)
            std::ranges::stable_sort(rows, {}, [](const ListRow* row) { return row->rider.dorsal; });
        const ListColumns columns = columnsOf(report, paper.isByTime());
        QStringList halves;
        for (const ListRow* row : rows)
            halves << rowOf(columns, *row);
        lot[report] << "" << heading << "" << titlesOf(report, paper)
                    << printing::inTwoHalves(halves, halfWidth, paper.titles, int(rows.size()));
    }
}

}
