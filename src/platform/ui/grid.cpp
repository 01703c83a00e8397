#include "platform/ui/grid.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>

#include <algorithm>

namespace platform {

QVariant GridRows::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || section >= int(headings().size()))
        return {};
    const Heading& heading = headings()[size_t(section)];
    if (role == Qt::DisplayRole)
        return heading.title.trimmed();
    if (role == Qt::TextAlignmentRole)
        return int(heading.side | Qt::AlignVCenter);
    return {};
}

Grid::Grid(const QString& name)
{
    setObjectName(name);
    setSelectionBehavior(QAbstractItemView::SelectRows);
    setSelectionMode(QAbstractItemView::ExtendedSelection);
    setEditTriggers(QAbstractItemView::NoEditTriggers);
    setAlternatingRowColors(true);
    setShowGrid(false);
    setTabKeyNavigation(false);
    setWordWrap(false);
    setCornerButtonEnabled(false);
    verticalHeader()->hide();
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    horizontalHeader()->setHighlightSections(false);
    connect(this, &QTableView::doubleClicked, this, [this](const QModelIndex& cell) { Q_EMIT chosen(cell.row()); });
}

void Grid::setRows(GridRows* rows)
{
    rows_ = rows;
    setModel(rows);
    connect(selectionModel(), &QItemSelectionModel::currentRowChanged, this,
        [this](const QModelIndex& current) { Q_EMIT currentRowChanged(current.row()); });
    connect(rows, &QAbstractItemModel::modelReset, this, &Grid::layOutColumns);
    layOutColumns();
}

void Grid::layOutColumns()
{
    if (!rows_)
        return;
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 10);
    const int figure = fontMetrics().horizontalAdvance(u'0');
    constexpr int padding = 14;
    std::vector<int> open;
    int taken = 0;
    for (int column = 0; column < rows_->columnCount(); ++column) {
        const auto& heading = rows_->headings()[size_t(column)];
        const int title = horizontalHeader()->fontMetrics().horizontalAdvance(heading.title.trimmed()) * 11 / 10;
        const int width = std::max(std::abs(heading.width) * figure, title) + padding;
        setColumnWidth(column, width);
        taken += columnWidth(column); // the header has a least width of its own
        if (heading.width <= 0)
            open.push_back(column);
    }
    const int left = viewport()->width() - taken;
    for (const int column : open)
        if (left > 0)
            setColumnWidth(column, columnWidth(column) + left / int(open.size()));
}

void Grid::goTo(int row)
{
    if (!model() || row < 0 || row >= model()->rowCount())
        return;
    const QModelIndex cell = model()->index(row, 0);
    const int aside = horizontalScrollBar()->value();
    selectionModel()->setCurrentIndex(cell, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    scrollTo(cell);
    horizontalScrollBar()->setValue(aside);
}

std::vector<int> Grid::selectedRows() const
{
    std::vector<int> rows;
    if (selectionModel())
        for (const QModelIndex& cell : selectionModel()->selectedRows())
            rows.push_back(cell.row());
    std::sort(rows.begin(), rows.end());
    return rows;
}

void Grid::keyPressEvent(QKeyEvent* event)
{
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (enter && currentRow() >= 0)
        Q_EMIT chosen(currentRow());
    else if (event->key() == Qt::Key_Escape)
        event->ignore(); // the window's
    else
        QTableView::keyPressEvent(event);
}

void Grid::resizeEvent(QResizeEvent* event)
{
    QTableView::resizeEvent(event);
    layOutColumns();
}

void Grid::changeEvent(QEvent* event)
{
    QTableView::changeEvent(event);
    if (event->type() == QEvent::FontChange)
        layOutColumns();
}

}
