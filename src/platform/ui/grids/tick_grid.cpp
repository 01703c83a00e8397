#include "platform/ui/grids/tick_grid.h"

#include "platform/ui/boxes/enter_key.h"

#include <QKeyEvent>
#include <QProxyStyle>

namespace platform {

namespace {

/// One answer alone has the mark of a radio button.
class RoundMarks : public QProxyStyle {
public:
    RoundMarks()
        : QProxyStyle("Fusion") // as the application
    {
    }
    void drawPrimitive(
        PrimitiveElement element, const QStyleOption* option, QPainter* painter, const QWidget* grid) const override
    {
        const bool isMark = element == PE_IndicatorItemViewItemCheck;
        QProxyStyle::drawPrimitive(isMark ? PE_IndicatorRadioButton : element, option, painter, grid);
    }
};

}

class TickGrid::TickRows : public Rows<TickGrid::Line> {
public:
    using Rows::Rows;

    QVariant data(const QModelIndex& cell, int role) const override
    {
        if (const Line* line = at(cell.row()); line && role == Qt::CheckStateRole && cell.column() == 0)
            return line->ticked ? Qt::Checked : Qt::Unchecked;
        return Rows::data(cell, role);
    }
};

TickGrid::TickGrid(const QString& name, Ticks ticks, const std::vector<GridRows::Heading>& headings)
    : Grid(name)
    , ticks_(ticks)
{
    std::vector<Column<Line>> columns;
    for (const auto& heading : headings)
        columns.push_back({heading.title, heading.width, heading.side,
            [place = qsizetype(columns.size())](const Line& line) { return line.cells.value(place); }});
    tickRows_ = new TickRows(columns);
    tickRows_->setParent(this);
    setRows(tickRows_);
    setSelectionMode(QAbstractItemView::SingleSelection);
    if (ticks_ == Ticks::one) {
        auto* style = new RoundMarks;
        style->setParent(this);
        setStyle(style);
    }
    connect(this, &QTableView::clicked, this, [this](const QModelIndex& cell) { toggle(cell.row()); });
}

void TickGrid::show(std::vector<Line> lines)
{
    tickRows_->show(std::move(lines));
    if (const std::vector<int> answers = ticked(); ticks_ == Ticks::one && !answers.empty())
        goTo(answers.front());
    Q_EMIT ticksChanged();
}

const std::vector<TickGrid::Line>& TickGrid::lines() const
{
    return tickRows_->entries();
}

std::vector<int> TickGrid::ticked() const
{
    std::vector<int> rows;
    for (int row = 0; const Line& line : lines()) {
        if (line.ticked)
            rows.push_back(row);
        ++row;
    }
    return rows;
}

void TickGrid::toggle(int row)
{
    if (!tickRows_->at(row))
        return;
    std::vector<Line> changed = lines();
    const bool tick = !changed[size_t(row)].ticked || ticks_ == Ticks::one;
    if (ticks_ == Ticks::one)
        for (Line& line : changed)
            line.ticked = false;
    changed[size_t(row)].ticked = tick;
    show(std::move(changed));
}

void TickGrid::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Space) {
        toggle(currentRow());
    } else if (isEnter(*event)) {
        if (ticks_ == Ticks::one)
            toggle(currentRow());
        Q_EMIT entered();
    } else {
        Grid::keyPressEvent(event);
        // The one answer is the one that is highlighted, by keys too: the tick would stay behind, maybe out of sight.
        if (ticks_ == Ticks::one && !selectedRows().empty())
            toggle(selectedRows().front());
    }
}

}
