#include "challenge/shared_prizes/prize_lists.h"

#include "capture/texts.h"
#include "challenge/texts.h"
#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "printing/columns.h"
#include "riders/texts.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace challenge {

namespace {

/// A table of texts: the first cells say who it is, the others are money.
struct Table {
    QStringList headings;
    std::vector<QStringList> rows;
    std::vector<int> widths; ///< of the words, on paper
};

double cents(double money)
{
    return std::round(money * 100) / 100;
}

template <class Winner>
Table tableOf(std::vector<Winner> winners, const std::vector<PrizeColumn<Winner>>& columns,
    const std::function<QString(const Winner&)>& key, const QStringList& headings,
    const std::function<QStringList(const Winner&)>& who, std::vector<int> widths)
{
    std::erase_if(winners, [](const Winner& winner) { return cents(totalOf(winner)) == 0; });
    std::stable_sort(winners.begin(), winners.end(), [&](const Winner& a, const Winner& b) { return key(a) < key(b); });
    std::vector<PrizeColumn<Winner>> won;
    std::copy_if(columns.begin(), columns.end(), std::back_inserter(won), [&](const auto& column) {
        return std::ranges::any_of(winners, [&](const Winner& winner) { return winner.*column.prize != 0; });
    });

    Table table{headings, {}, std::move(widths)};
    for (const auto& column : won)
        table.headings.append(column.title);
    table.headings.append(text::total);
    for (const Winner& winner : winners) {
        QStringList row = who(winner);
        for (const auto& column : won)
            row.append(platform::decimalText(cents(winner.*column.prize)));
        table.rows.push_back(row << platform::decimalText(cents(totalOf(winner))));
    }
    return table;
}

Table winnersTable(const PrizeTotals& totals)
{
    return tableOf<PrizeWinner>(
        totals.winners(), prizeColumns(),
        [](const PrizeWinner& w) { return common::nameKey(w.cognom1 + u' ' + w.cognom2 + u' ' + w.nom); },
        {text::prizeWinner, text::identityNumber, text::club},
        [](const PrizeWinner& w) {
            return QStringList{common::fullName(w), w.DNI, w.club};
        },
        {34, 12, 25});
}

Table teamsTable(const PrizeTotals& totals)
{
    return tableOf<PrizeTeam>(
        totals.teams(), teamPrizeColumns(), [](const PrizeTeam& team) { return common::nameKey(team.club); },
        {text::club, text::publicitat},
        [](const PrizeTeam& team) {
            return QStringList{team.club, team.publicitat};
        },
        {25, 25});
}

/// What somebody has won, three kinds in a line: all in columns would be wider than the paper.
QStringList linesOfKinds(const Table& table, const QStringList& row)
{
    constexpr int kindsInLine = 3;
    QStringList lines;
    printing::ReportLine line;
    int kinds = 0;
    for (qsizetype column = std::ssize(table.widths); column < row.size() - 1; ++column) {
        if (row[column].toDouble() == 0)
            continue;
        line.addWords(4, 14, table.headings[column]);
        line.addFigures(1, 9, printing::twoDecimals(row[column].toDouble()));
        if (++kinds % kindsInLine == 0)
            lines.append(std::exchange(line, {}).text());
    }
    if (kinds % kindsInLine != 0)
        lines.append(line.text());
    return lines;
}

QStringList linesOf(const Table& table)
{
    if (table.rows.empty())
        return {};
    const auto lineOf = [&](const QStringList& cells, const QString& sum) {
        printing::ReportLine line;
        for (int column = 0; column < int(table.widths.size()); ++column)
            line.addWords(1, table.widths[size_t(column)], cells[column]);
        line.addFigures(1, 10, sum);
        return line.text();
    };
    QStringList lines = {lineOf(table.headings, table.headings.last())};
    lines.append(u' ' + QString(lines.first().size() - 1, u'-'));
    double total = 0;
    for (const QStringList& row : table.rows) {
        total += row.last().toDouble();
        lines << lineOf(row, printing::twoDecimals(row.last().toDouble())) << linesOfKinds(table, row);
    }
    return lines << "" << u' ' + QString(text::total) + " : " + printing::twoDecimals(total) + " €";
}

}

QStringList winnersList(const PrizeTotals& totals)
{
    return linesOf(winnersTable(totals));
}

QStringList winningTeamsList(const PrizeTotals& totals)
{
    return linesOf(teamsTable(totals));
}

platform::FormattedSheet prizeSheet(const PrizeTotals& totals)
{
    platform::FormattedSheet sheet{text::prizeSheetName};
    sheet.heading = {true, false, 0xE3EAF2};
    for (const Table& table : {winnersTable(totals), teamsTable(totals)}) {
        sheet.headingRows.push_back(sheet.rows.size());
        sheet.rows.push_back(table.headings);
        sheet.rows.insert(sheet.rows.end(), table.rows.begin(), table.rows.end());
        sheet.rows.emplace_back();
    }
    const size_t words = 2;
    const size_t columns = size_t(std::max(sheet.rows.front().size(), sheet.rows[sheet.headingRows[1]].size()));
    sheet.columns.assign(columns, {platform::SheetColumn::Kind::general});
    std::fill_n(sheet.columns.begin(), words, platform::SheetColumn());
    return sheet;
}

}
