#include "timetrial/ui/timing/captured_panel.h"

#include "capture/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/windows/window.h"
#include "racedata/rider.h"
#include "timetrial/texts.h"

#include <QGridLayout>

namespace timetrial {

using platform::as;
using platform::Emphasis;
using Arrival = RegistreArribada;

namespace {

constexpr int bibColumn = 1;

std::vector<platform::Column<Arrival>> columnsOf(const Trial& trial, std::function<void(int, int)> give)
{
    const platform::CellEditor<Arrival> bib{
        [] { return new platform::NumberBox("Txtedit", platform::NumberBox::Kind::whole, racedata::highestBib); },
        [give = std::move(give)](
            const Arrival& arrival, const QString& typed) { give(arrival.numEntrada, typed.toInt()); }};
    return {
        {text::orText, 3, Qt::AlignRight, [](const Arrival& a) { return QString::number(a.numEntrada); },
            Emphasis::small},
        {text::dorsal, 4, Qt::AlignRight, [](const Arrival& a) { return QString::number(a.dorsalEntrada); },
            Emphasis::plain, {}, bib},
        {text::temps, -11, Qt::AlignRight,
            [&trial](const Arrival& a) { return trial.shown(RaceTime::parse(a.tempsEntrada)); }, Emphasis::bold},
    };
}

}

CapturedPanel::CapturedPanel(const Trial& trial, const Timekeeper& timekeeper, std::function<void(int, int)> give)
    : timekeeper_(timekeeper)
    , rows_(columnsOf(trial, std::move(give)))
    , grid_(as("large", new platform::Grid("MSFlexGrid2")))
    , count_(as("heading", platform::named(new QLabel, "Label16", 3)))
{
    rows_.setLook([&trial](const Arrival& arrival) {
        const Row starter = trial.starting(arrival.dorsalEntrada);
        return starter && starter->time(trial.at()) ? platform::CellLook() : platform::looks::attention;
    });
    grid_->setRows(&rows_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    grid_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
    grid_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    platform::on(grid_, &platform::Grid::chosen, this, [this](int row) { grid_->editCell(row, bibColumn); });
    platform::on(grid_, &platform::Grid::editingEnded, this, [this] { grid_->clearSelection(); });

    auto* layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->setVerticalSpacing(3);
    layout->addWidget(as("caption", new platform::Label(text::tempsCapturats)), 0, 0);
    layout->addWidget(count_, 0, 1);
    layout->addWidget(grid_, 1, 0, 1, 2);
    layout->setColumnStretch(1, 1);
    layout->setRowStretch(1, 1);
}

void CapturedPanel::showEvent(QShowEvent*)
{
    grid_->scrollToBottom();
}

void CapturedPanel::display()
{
    const bool hasOthers = timekeeper_.arrivals().size() != rows_.entries().size();
    rows_.show(timekeeper_.arrivals());
    count_->setNum(rows_.rowCount());
    if (hasOthers && !grid_->isEditing())
        grid_->scrollToBottom();
}

}
