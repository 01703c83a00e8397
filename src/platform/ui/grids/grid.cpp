#include "platform/ui/grids/grid.h"

#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/open_cell.h"
#include "platform/ui/windows/window.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>

#include <algorithm>
#include <utility>

namespace platform {

namespace {

/// Only what differs from the grid's font is set in it.
QFont fontOf(Emphasis emphasis)
{
    QFont font;
    if (emphasis == Emphasis::bold)
        font.setBold(true);
    if (emphasis == Emphasis::small)
        font.setPointSize(10);
    return font;
}

}

QVariant GridRows::styleOf(int role, Emphasis emphasis, const CellLook& row, const CellLook& cell)
{
    if (role == Qt::FontRole) {
        QFont font = fontOf(emphasis);
        if (row.bold || cell.bold)
            font.setBold(true);
        return font;
    }
    const auto colour = role == Qt::ForegroundRole ? &CellLook::ink : &CellLook::ground;
    for (const CellLook* look : {&cell, &row})
        if ((look->*colour).isValid())
            return look->*colour;
    return role == Qt::ForegroundRole && emphasis == Emphasis::small ? QColor(0x3A4552) : QVariant();
}

QVariant GridRows::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || section < 0 || section >= int(headings().size()))
        return {};
    const Heading& heading = headings()[size_t(section)];
    if (role == Qt::DisplayRole)
        return heading.title.trimmed();
    if (role == Qt::TextAlignmentRole)
        return int(heading.side | Qt::AlignVCenter);
    if (role == Qt::ToolTipRole && !heading.tip.isEmpty())
        return heading.tip.trimmed();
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
    connect(this, &QTableView::doubleClicked, this, [this](const QModelIndex& cell) {
        if (!editCell(cell.row(), cell.column()))
            Q_EMIT chosen(cell.row());
    });
}

void Grid::setRows(GridRows* rows)
{
    rows_ = rows;
    setModel(rows);
    connect(selectionModel(), &QItemSelectionModel::currentRowChanged, this,
        [this](const QModelIndex& current) { Q_EMIT currentRowChanged(current.row()); });
    connect(rows, &QAbstractItemModel::modelReset, this, [this] {
        endEditing();
        layOutColumns();
    });
    layOutColumns();
}

void Grid::layOutColumns()
{
    if (!rows_)
        return;
    verticalHeader()->setDefaultSectionSize(std::max(fontMetrics().height() + 6, 25));
    constexpr int padding = 18;
    std::vector<int> open;
    int taken = 0;
    for (int column = 0; column < rows_->columnCount(); ++column) {
        const auto& heading = rows_->headings()[size_t(column)];
        const int figure = QFontMetrics(fontOf(heading.emphasis).resolve(font())).horizontalAdvance(u'0');
        const int title = horizontalHeader()->fontMetrics().horizontalAdvance(heading.title.trimmed()) * 11 / 10;
        const int width = std::max(std::abs(heading.width) * figure + padding, title + padding - 4);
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

bool Grid::editCell(int row, int column)
{
    const QModelIndex cell = rows_ ? rows_->index(row, column) : QModelIndex();
    const auto editing = cell.isValid() ? rows_->beginEditing(cell) : std::nullopt;
    if (!editing)
        return false;
    endEditing();
    scrollTo(cell);
    // Not the editor of a delegate: that would be filled anew whenever the rows are shown again.
    EntryBox* box = as("cell", editing->box);
    editor_ = box;
    store_ = [box, store = editing->store] { store(box->text()); };
    box->setParent(viewport());
    box->setAlignment(rows_->headings()[size_t(column)].side | Qt::AlignVCenter);
    box->setText(cell.data().toString());
    box->setGeometry(visualRect(cell));
    box->installEventFilter(this);
    box->show();
    box->selectAll();
    box->setFocus();
    connect(box, &EntryBox::entered, this, &Grid::storeEdited);
    return true;
}

bool Grid::storeEdited()
{
    const auto store = store_;
    auto* frame = dynamic_cast<Window*>(window());
    if (frame ? frame->attempt(store) : guarded(this, store)) {
        endEditing();
        return true;
    }
    if (auto* box = qobject_cast<EntryBox*>(editor_); box && frame) {
        frame->mark(box);
        box->selectAll();
    }
    return false;
}

void Grid::endEditing()
{
    QWidget* box = std::exchange(editor_, nullptr);
    if (!box)
        return;
    if (window()->focusWidget() == box)
        setFocus();
    box->hide();
    box->deleteLater();
    Q_EMIT editingEnded();
}

bool Grid::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != editor_)
        return QTableView::eventFilter(watched, event);
    if (event->type() == QEvent::KeyPress) {
        // Tab goes on from here only with what was typed.
        const int key = static_cast<QKeyEvent*>(event)->key();
        return (key == Qt::Key_Tab || key == Qt::Key_Backtab) && !takesOpenCell(*this);
    }
    // Enter may have opened the cell already that a double click is meant to open.
    auto* box = qobject_cast<EntryBox*>(watched);
    if (box && event->type() == QEvent::MouseButtonDblClick) {
        box->selectAll();
        return true;
    }
    if (box && event->type() == QEvent::MouseMove && box->selectedText() == box->text())
        return true; // the hand moves a little before it lets go: what is typed would replace a part only
    if (event->type() == QEvent::FocusOut) {
        // A question over the window, or the box's own menu, does not end it.
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason)
            endEditing();
    }
    // Meanwhile the focus may have been put elsewhere, without a word to the box.
    if (event->type() == QEvent::WindowActivate && window()->focusWidget() != editor_)
        endEditing();
    return false;
}

void Grid::keyPressEvent(QKeyEvent* event)
{
    if (editor_) {
        // What the editor has passed on must move neither the current row nor the focus.
        if (event->key() == Qt::Key_Escape)
            endEditing();
    } else if (isEnter(*event) && currentRow() >= 0) {
        Q_EMIT chosen(currentRow());
    } else if (event->key() == Qt::Key_Escape) {
        event->ignore(); // the window's
    } else if (event->key() == Qt::Key_F2 && rows_) {
        bool editing = editCell(currentRow(), currentIndex().column());
        for (int column = 0; !editing && column < rows_->columnCount(); ++column)
            editing = editCell(currentRow(), column);
        event->setAccepted(editing);
    } else {
        QTableView::keyPressEvent(event);
    }
}

void Grid::resizeEvent(QResizeEvent* event)
{
    const QRect current = visualRect(currentIndex());
    const bool wasInSight = current.isValid() && current.top() >= 0 && current.bottom() < event->oldSize().height();
    QTableView::resizeEvent(event);
    layOutColumns();
    if (wasInSight) { // a message below may have taken its place
        const int aside = horizontalScrollBar()->value();
        scrollTo(currentIndex());
        horizontalScrollBar()->setValue(aside);
    }
}

void Grid::changeEvent(QEvent* event)
{
    QTableView::changeEvent(event);
    if (event->type() == QEvent::FontChange)
        layOutColumns();
}

}
