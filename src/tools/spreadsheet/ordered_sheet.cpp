#include "tools/spreadsheet/ordered_sheet.h"

#include "common/values/times.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/tables/csv.h"
#include "platform/texts.h"

#include <bitset>

namespace tools {

namespace {

using common::RaceTime;
using Head = WorkbookMode::Head;
using platform::FormattedSheet;
using platform::SheetColumn;

/// Columns of the lap table, from 0.
constexpr qsizetype riderCodeColumn = 2, lapCountColumn = 5, placeColumn = 6, timeColumn = 8, gapColumn = 9,
                    firstLapColumn = 10;

/// "A:B F": three columns.
class ColumnSet {
public:
    explicit ColumnSet(const char* ranges)
    {
        for (const QString& range : QString(ranges).split(u' ', Qt::SkipEmptyParts))
            for (size_t each = indexOf(range.section(u':', 0, 0)); each <= indexOf(range.section(u':', -1)); ++each)
                columns_.set(each);
    }
    bool has(qsizetype column) const { return columns_[std::min(size_t(column), columns_.size() - 1)]; }

private:
    static size_t indexOf(const QString& letters)
    {
        size_t number = 0;
        for (const QChar letter : letters)
            number = number * 26 + size_t(letter.unicode() - u'A' + 1);
        return number - 1;
    }

    std::bitset<26 * 27> columns_; ///< up to ZZ, which stands for all beyond it too
};

void keepColumns(std::vector<QStringList>& rows, const ColumnSet& kept)
{
    for (QStringList& row : rows)
        for (qsizetype column = row.size() - 1; column >= 0; --column)
            if (!kept.has(column))
                row.removeAt(column);
}

void removeColumn(FormattedSheet& sheet, qsizetype column)
{
    for (size_t row = sheet.titleRows; row < sheet.rows.size(); ++row)
        if (column < sheet.rows[row].size())
            sheet.rows[row].removeAt(column);
    sheet.columns.erase(sheet.columns.begin() + column);
}

qsizetype widthOf(const std::vector<QStringList>& rows)
{
    qsizetype width = 0;
    for (const QStringList& row : rows)
        width = std::max(width, row.size());
    return width;
}

/// A challenge's file has some title lines, and then column names above each of its lists.
void findHeadings(FormattedSheet& sheet)
{
    for (size_t row = 0; row < sheet.rows.size(); ++row)
        if (sheet.rows[row].value(0) == "Retirat")
            sheet.headingRows.push_back(row);
    if (sheet.headingRows.empty())
        sheet.headingRows = {0};
    sheet.titleRows = sheet.headingRows.front();
}

/// To the first of his list, of which there may be several below each other. Whoever has been lapped has none.
void fillGaps(std::vector<QStringList>& riders)
{
    const QStringList* first = nullptr;
    int placeBefore = 0;
    for (QStringList& rider : riders) {
        const int place = rider.value(placeColumn).toInt();
        if (!first || place < placeBefore)
            first = &rider;
        placeBefore = place;
        const auto time = RaceTime::parse(rider.value(timeColumn)), best = RaceTime::parse(first->value(timeColumn));
        if (rider.size() > gapColumn && time && best && time > best
            && rider[lapCountColumn] == first->at(lapCountColumn))
            rider[gapColumn] = (*time - *best).textWithThousandths();
    }
}

void headLapTable(FormattedSheet& sheet, QStringList headings, const common::WorkbookOrder& order)
{
    QStringList title;
    if (!sheet.rows.empty()) {
        title = {sheet.rows.front().join(", ")};
        sheet.rows.erase(sheet.rows.begin());
    }
    fillGaps(sheet.rows);
    for (QStringList& rider : sheet.rows)
        while (rider.size() > firstLapColumn && (rider.back().isEmpty() || order.laps == 1))
            rider.removeLast();
    const qsizetype laps = widthOf(sheet.rows) - firstLapColumn;
    for (qsizetype lap = 1; lap <= laps; ++lap)
        headings.append("Vuelta " + QString::number(lap));
    if (!order.distance.isEmpty()) {
        title.resize(firstLapColumn - 2);
        title.append(order.distance + " Kms");
    }
    sheet.rows.insert(sheet.rows.begin(), {title, headings});
    sheet.titleRows = 1;
    sheet.headingRows = {1};
}

std::vector<SheetColumn> columnsOf(const WorkbookMode& mode, qsizetype count)
{
    const ColumnSet texts(mode.texts), durations(mode.durations), centred(mode.centred), left(mode.left),
        prominent(mode.prominent);
    std::vector<SheetColumn> columns;
    for (qsizetype each = 0; each < count; ++each) {
        SheetColumn column{.kind = SheetColumn::Kind::general, .prominent = prominent.has(each)};
        if (texts.has(each))
            column.kind = SheetColumn::Kind::text;
        if (durations.has(each))
            column.kind = SheetColumn::Kind::duration;
        if (centred.has(each))
            column.side = SheetColumn::Side::centre;
        if (left.has(each))
            column.side = SheetColumn::Side::left;
        columns.push_back(column);
    }
    return columns;
}

/// The fields of each line of the order's source, without the blanks around them.
std::vector<QStringList> importarText(const common::WorkbookOrder& order, bool splitsAtTabs)
{
    const auto lines = order.sourceLines.isEmpty() ? platform::readLines(order.source) : order.sourceLines;
    if (!lines)
        throw platform::Failure(text::documentMissing.with(order.source));
    std::vector<QStringList> rows;
    rows.reserve(size_t(lines->size()));
    for (QString line : *lines)
        rows.push_back(platform::csvFields(splitsAtTabs ? line.replace(u'\t', u',') : line));
    return rows;
}

}

FormattedSheet orderedSheet(const common::WorkbookOrder& order, const WorkbookMode& mode)
{
    FormattedSheet sheet{.name = mode.sheet, .rows = importarText(order, mode.splitsAtTabs), .heading = mode.look};
    if (*mode.kept)
        keepColumns(sheet.rows, ColumnSet(mode.kept));
    const QStringList headings = QString(mode.headings).split(u',');
    switch (mode.head) {
    case Head::own:
        sheet.rows.insert(sheet.rows.begin(), headings);
        sheet.headingRows = {0};
        break;
    case Head::ofSource:
        findHeadings(sheet);
        break;
    case Head::laps:
        headLapTable(sheet, headings, order);
        break;
    case Head::none:
        break;
    }
    sheet.columns = columnsOf(mode, widthOf(sheet.rows));
    if (isOneLapTable(order, mode))
        removeColumn(sheet, lapCountColumn);
    return sheet;
}

bool isOneLapTable(const common::WorkbookOrder& order, const WorkbookMode& mode)
{
    return mode.head == Head::laps && order.laps == 1;
}

void leaveOutRiderCodes(FormattedSheet& lapTable)
{
    removeColumn(lapTable, riderCodeColumn);
}

QStringList linesOfSheet(const FormattedSheet& sheet)
{
    QStringList lines;
    for (QStringList row : sheet.rows) {
        row.resize(qsizetype(sheet.columns.size()));
        for (qsizetype column = 0; column < row.size(); ++column) {
            QString& cell = row[column];
            if (sheet.columns[size_t(column)].kind == SheetColumn::Kind::duration)
                if (const auto seconds = platform::secondsOfDuration(cell))
                    cell = QString::asprintf("%d:%02d:%02d", *seconds / 3600, *seconds / 60 % 60, *seconds % 60);
            cell = platform::quotedItem(cell);
        }
        lines.append(row.join(u','));
    }
    return lines;
}

}
