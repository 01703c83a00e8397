#include "road/ui/arrival_grid.h"

#include "platform/numbers.h"
#include "printing/texts.h"
#include "riders/texts.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "screens/texts.h"

#include <QKeyEvent>

namespace road {

using platform::Column;
using racedata::Finisher;

namespace {

using Row = FinishEntry::Row;
constexpr auto right = Qt::AlignRight;
constexpr auto left = Qt::AlignLeft;

Column<Row> words(const QString& title, int width, QString Finisher::*member)
{
    return {title, width, left, [member](const Row& row) { return (*row).*member; }};
}

Column<Row> figures(const QString& title, int width, int Finisher::*member)
{
    return {title, width, right, [member](const Row& row) { return QString::number((*row).*member); }};
}

Column<Row> times(const QString& title, QString Finisher::*member)
{
    return {title, 9, right, [member](const Row& row) { return (*row).*member; }};
}

/// The marks of those who take part in the race's own classifications, by their first letters.
void addMarks(std::vector<Column<Row>>& columns, const common::RegistreCursa& record)
{
    const struct {
        const QString& name;
        QString Finisher::*mark;
    } marks[] = {{record.nomClas1, &Finisher::clas1}, {record.nomClas2, &Finisher::clas2},
        {record.nomClas3, &Finisher::clas3}, {record.nomClas4, &Finisher::clas4}};
    for (const auto& mark : marks)
        if (mark.name.size() > 1)
            columns.push_back(words(mark.name.mid(1, 1), 1, mark.mark));
}

}

ArrivalGrid::ArrivalGrid()
    : Grid("DataGrid1")
    , rows_(std::vector<Column<Row>>())
{
    rows_.setTint(
        [](const Row& row) { return row->retirat == racedata::Status::outsideLimit ? QColor("#B3261E") : QColor(); });
    setRows(&rows_);
    setSelectionMode(QAbstractItemView::SingleSelection);
    const auto select = [this](int row) {
        if (!displaying_)
            Q_EMIT selected(row);
    };
    connect(this, &Grid::currentRowChanged, this, select);
    connect(this, &QTableView::clicked, this, [select](const QModelIndex& cell) { select(cell.row()); });
}

std::vector<Column<Row>> ArrivalGrid::columnes(const FinishEntry& entry) const
{
    const common::RegistreCursa& record = entry.book().race().record();
    const common::RaceType type = entry.book().kind().type;
    const bool teams = rules::isRelay.holdsFor(type);
    const bool points = rules::tiedByPointsAndLaps.holdsFor(type);
    const bool bonuses = entry.mode() == EntryMode::bonus || entry.mode() == EntryMode::penalty;
    const Column<Row> name{text::cognomsNom, 0, left, [](const Row& r) { return r->cognom1 + ", " + r->nom; }};

    std::vector<Column<Row>> columns;
    if (narrow_)
        return {figures(text::dorsal, 0, &Finisher::dorsal)};
    if (entry.showsWithdrawn()) {
        columns = {figures(text::dorsal, 6, &Finisher::dorsal), name, words(text::categoria, 8, &Finisher::categoria),
            words(text::publicitat, 25, &Finisher::publicitat)};
        addMarks(columns, record);
        return columns;
    }
    columns
        = {words("E", 1, &Finisher::exequoArr), {"R", 1, left, [](const Row& row) { return letterOf(row->retirat); }}};
    if (!bonuses)
        columns.push_back(words("C", 1, &Finisher::copa));
    columns.push_back(figures(text::arrib, 5, &Finisher::arribada));
    columns.push_back(figures(text::dorsal, 6, &Finisher::dorsal));
    if (!teams) {
        columns.push_back(name);
        columns.push_back(words(text::categoria, 8, &Finisher::categoria));
    }
    if (!bonuses) {
        columns.push_back(words(text::publicitat, teams ? 0 : 25, &Finisher::publicitat));
        addMarks(columns, record);
    }
    columns.push_back(figures(text::vts, 3, &Finisher::voltes));
    columns.push_back(times(text::temps, &Finisher::temps));
    if (bonuses) {
        columns.push_back(times(text::bonificacio, &Finisher::bonifTemps));
        columns.push_back(times(text::penalitzacio, &Finisher::penalTemps));
    }
    if (points) {
        const auto& unit = rules::byPoints.holdsFor(type) ? text::pts : text::seg;
        columns.push_back(figures(unit, 4, &Finisher::puntos));
        columns.push_back(figures("1", 2, &Finisher::Pllocs));
        columns.push_back(figures("2", 2, &Finisher::Sllocs));
        return columns;
    }
    columns.push_back({text::cent, 4, right,
        [](const Row& r) { return r->centesimes ? platform::decimalText(r->centesimes / 10.0, u',') : QString(); }});
    columns.push_back({text::pts, 5, right, [](const Row& r) { return platform::decimalText(r->puntometro, u','); }});
    return columns;
}

void ArrivalGrid::display(const FinishEntry& entry)
{
    const auto quiet = qScopeGuard([this] { displaying_ = false; });
    displaying_ = true;
    const Layout layout{
        entry.mode() == EntryMode::bonus || entry.mode() == EntryMode::penalty ? EntryMode::bonus : EntryMode::finishes,
        entry.showsWithdrawn(), narrow_, entry.book().kind().type};
    if (layout_ != layout) {
        rows_.setColumns(columnes(entry));
        layout_ = layout;
    }
    auto rows = entry.rows();
    if (rows != rows_.entries())
        rows_.show(std::move(rows));
    if (entry.currentRow() >= 0 && entry.currentRow() != currentRow())
        goTo(entry.currentRow());
}

void ArrivalGrid::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        Q_EMIT enterPressed(currentRow());
    else if (event->key() == Qt::Key_Delete)
        Q_EMIT deletePressed(currentRow());
    else
        Grid::keyPressEvent(event);
}

void ArrivalGrid::resizeEvent(QResizeEvent* event)
{
    Grid::resizeEvent(event);
    // A message that comes up below takes room; the last arrival stays in sight.
    scrollTo(currentIndex());
}

}
