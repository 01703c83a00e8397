#include "mtb/ui/reports/form_voltes.h"

#include "capture/texts.h"
#include "mtb/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/grid.h"
#include "results/texts.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollArea>
#include <QVBoxLayout>

#include <numeric>

namespace mtb {

using platform::Command;
using platform::named;

namespace {

constexpr int passesInARow = 20;

platform::CellLook lookOf(const LapChart::Cell* cell)
{
    static const std::array<QColor, LapChart::colours> ofSearches
        = {QColor(0xFF0000), QColor(0xFFFF00), QColor(0x00FF00), QColor(0xFF00FF), QColor(0x00FFFF)};
    if (!cell)
        return {};
    if (cell->colour)
        return {Qt::black, ofSearches.at(size_t(*cell->colour)), true};
    return cell->isMarked ? platform::looks::attention : platform::CellLook();
}

}

FormVoltes::FormVoltes(LapChart chart, platform::Reply<> done, QWidget* opener)
    : Window("FormVoltes", opener)
    , chart_(std::move(chart))
    , done_(std::move(done))
    , sought_(new platform::EntryBox("Text1", platform::EntryKind::digits, 5))
    , laps_(new QWidget)
{
    setTitle(text::lapChartCommand);
    const auto clear = [this] {
        chart_.repintar();
        sought_->clear();
        display();
    };
    sought_->setFixedWidth(90);
    auto* row = new QHBoxLayout;
    body()->addLayout(row);
    row->addWidget(sought_);
    row->addWidget(commands().button(Command("Command2", text::buscaPerDorsal, [this] { search(); })));
    row->addWidget(commands().button(Command("Command3", text::clearLapChart, clear)));
    row->addStretch(1);

    omplirVoltes();
    auto* scroller = named(new QScrollArea, "FormScroller1");
    scroller->setFrameShape(QFrame::NoFrame);
    scroller->setWidgetResizable(true);
    scroller->setWidget(laps_);
    scroller->viewport()->setAutoFillBackground(false);
    laps_->setAutoFillBackground(false);
    body()->addWidget(scroller, 1);
    addButton(Command("leave", text::sortir, [this] { close(); }), Role::main);
    sought_->setFocus();
    resize(1280, 680);
}

void FormVoltes::omplirVoltes()
{
    auto* column = new QVBoxLayout(laps_);
    column->setContentsMargins(0, 0, 0, 0);
    for (size_t lap = 0; lap < chart_.laps().size(); ++lap) {
        auto* heading = new QHBoxLayout;
        heading->addWidget(
            platform::as("heading", named(new QLabel(text::lapOfChart.with(int(lap) + 1)), "Label1", int(lap))), 1);
        heading->addWidget(found_.emplace_back(named(new QLabel, "Label2", int(lap))));
        column->addLayout(heading);
        column->addWidget(gridOf(lap));
    }
    column->addStretch(1);
}

const LapChart::Cell* FormVoltes::cellAt(size_t lap, int row, int column) const
{
    const auto& cells = chart_.laps()[lap].cells;
    const auto place = size_t(row * passesInARow + column);
    return place < cells.size() ? &cells[place] : nullptr;
}

QWidget* FormVoltes::gridOf(size_t lap)
{
    std::vector<platform::Column<int>> columns;
    for (int column = 0; column < passesInARow; ++column) {
        const auto shown = [=, this](int row) {
            const LapChart::Cell* cell = cellAt(lap, row, column);
            return cell ? cell->text : QString();
        };
        columns.push_back({QString::number(column + 1), -4, Qt::AlignRight, shown, platform::Emphasis::plain,
            [=, this](int row) { return lookOf(cellAt(lap, row, column)); }});
    }
    std::vector<int> numbers(chart_.laps()[lap].cells.size() / passesInARow + 1);
    std::iota(numbers.begin(), numbers.end(), 0);

    auto* grid = new platform::Grid(platform::indexed("MSFlexGrid1", int(lap)));
    auto* rows = new platform::Rows<int>(columns);
    rows->setParent(grid);
    rows->show(numbers);
    grid->setRows(rows);
    grid->horizontalHeader()->hide();
    grid->setSelectionMode(QAbstractItemView::NoSelection);
    grid->setFocusPolicy(Qt::NoFocus);
    grid->setFixedHeight(int(numbers.size()) * grid->verticalHeader()->defaultSectionSize() + 4);
    platform::on(grid, &QAbstractItemView::doubleClicked, this, [this, lap](const QModelIndex& at) {
        if (const LapChart::Cell* cell = cellAt(lap, at.row(), at.column())) {
            sought_->setText(QString::number(cell->dorsal));
            search();
        }
    });
    return grid;
}

void FormVoltes::search()
{
    if (!sought_->text().isEmpty())
        chart_.vuscar(sought_->text());
    sought_->selectAll();
    display();
}

void FormVoltes::display()
{
    for (size_t lap = 0; lap < found_.size(); ++lap)
        found_[lap]->setText(chart_.laps()[lap].found);
    for (const platform::Grid* grid : laps_->findChildren<platform::Grid*>())
        grid->viewport()->update();
}

void FormVoltes::keyPressEvent(QKeyEvent* event)
{
    // Enter stays in the box, for the next bib.
    if (sought_->hasFocus() && platform::isEnter(*event))
        search();
    else
        Window::keyPressEvent(event);
}

}
