#include "track/ui/tournament/heat_panel.h"

#include "platform/text/numbers.h"
#include "track/texts.h"

#include <QGridLayout>

namespace track {

using platform::named;

HeatPanel::HeatPanel(platform::Window& window, Tournament& tournament)
    : RoundPanel(window, tournament)
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    auto* head = platform::as("matchHead", new QFrame);
    auto* titles = new QHBoxLayout(head);
    titles->setContentsMargins(12, 4, 12, 4);
    titles->addWidget(cell("heading", text::heatRiders, 0, Qt::AlignLeft), 1);
    titles->addWidget(cell("heading", text::heatOrder, 0, Qt::AlignRight), 1);
    column->addWidget(head);
    for (int heat = 0; heat < tournament.round().plan.heats.count; ++heat)
        if (const auto [first, end] = tournament.round().linesOf(heat); first < end)
            column->addWidget(addHeat(heat));
    column->addStretch();
}

QWidget* HeatPanel::addHeat(int heat)
{
    QFrame* frame = block(heat);
    auto* grid = new QGridLayout(frame);
    grid->setContentsMargins(0, 6, 12, 6);
    grid->setVerticalSpacing(3);
    grid->setColumnStretch(2, 1);
    const auto [first, end] = tournament_.round().linesOf(heat);
    grid->addWidget(cell("matchNumber", QString::number(heat + 1), 36), 0, 0, int(end - first), 1);
    for (size_t line = first; line < end; ++line) {
        const HeatLine& shown = tournament_.round().lines[line];
        const int index = int(line);
        const int row = int(line - first);
        const QString bib = platform::numberOrNothing(shown.rider.dorsal);
        auto* box = new platform::EntryBox(platform::indexed("Text1", index), platform::EntryKind::digits, 4);
        box->setFixedWidth(72);
        box->setAlignment(Qt::AlignRight);
        box->setText(platform::numberOrNothing(shown.finisher));
        boxes_.push_back(box);
        addBox(box, [this, line] { return store(line); });
        grid->addWidget(named(cell("rider", bib, 52, Qt::AlignRight), "Label22", index), row, 1);
        grid->addWidget(named(cell("rider", shown.rider.name, 0, Qt::AlignLeft), "Label21", index), row, 2);
        grid->addWidget(
            named(cell("rider", QString("%1º").arg(row + 1), 40, Qt::AlignRight), "Label14", index), row, 3);
        grid->addWidget(box, row, 4);
    }
    return frame;
}

bool HeatPanel::store(size_t line)
{
    const int dorsal = boxes_[line]->text().toInt();
    boxes_[line]->setModified(false);
    return dorsal == tournament_.round().lines[line].finisher || window_.attempt([&] {
        // While places are being corrected, a bib may still be stored where it is no longer typed.
        for (size_t other = 0; other < boxes_.size(); ++other)
            if (other != line && dorsal && tournament_.round().lines[other].finisher == dorsal
                && boxes_[other]->text().toInt() != dorsal)
                tournament_.enterFinisher(other, 0);
        tournament_.enterFinisher(line, dorsal);
    });
}

void HeatPanel::display()
{
    setEnabled(tournament_.canClose());
}

void HeatPanel::refuse(size_t row, const QString& problem)
{
    goTo(boxes_[row]);
    window_.say(problem, boxes_[row]);
}

}
