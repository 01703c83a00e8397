#include "mtb/ui/console/laps_dialog.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "mtb/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/figure.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "setup/texts.h"
#include "tools/texts.h"

#include <QBoxLayout>
#include <QGridLayout>

namespace mtb {

using platform::Command;
using platform::indexed;
using platform::Label;
using platform::named;
using platform::NumberBox;

namespace {

constexpr int highestNumber = 9999;

QString nameOfRace(int number)
{
    const QStringList names
        = {text::primeraCursa, text::segonaCursa, text::terceraCursa, text::cuartaCursa, text::quintaCursa};
    return names.value(number - 1);
}

}

LapsDialog::LapsDialog(
    const TimedRace& timed, const Leader& leader, platform::Reply<racedata::LapSetup> changed, QWidget* opener)
    : Window("Frame10", opener)
    , setup_(timed.setup)
    , changed_(std::move(changed))
{
    setTitle(text::canviVoltesIKms, nameOfRace(timed.number()));
    QGridLayout* grid = sheet(body(), text::grupsDeVoltes);
    grid->setHorizontalSpacing(16);
    grid->addWidget(new Label(text::voltes), 0, 1, Qt::AlignRight);
    grid->addWidget(new Label(text::kms), 0, 2, Qt::AlignRight);
    grid->addWidget(new Label(text::tempsEstimatCursa), 0, 3, Qt::AlignRight);
    for (int index = 0; index < int(setup_.groups.size()); ++index)
        rows_.push_back(addRow(grid, index, std::ranges::count(timed.groups, index + 1) > 0, leader));
    setup_ = entered();

    auto* average = new platform::Figure("Label37", text::tempsPromitgPerVolta);
    average->setValue(leader.timeFor(1).text());
    body()->addWidget(average, 0, Qt::AlignRight);
    addButton(Command("Command28(0)", text::sortir, [this] { close(); }));
    continue_ = addButton(Command("Command28(1)", text::continuar, [this] { accept(); }), Role::main);
    if (!timed.groups.empty()) {
        NumberBox* first = rows_[size_t(timed.groups.front() - 1)].laps;
        first->setFocus();
        first->selectAll();
    }
}

LapsDialog::Row LapsDialog::addRow(QGridLayout* grid, int index, bool inRace, const Leader& leader)
{
    const racedata::LapGroup& group = setup_.group(index + 1);
    const Row row{new NumberBox(indexed("Text8", index), NumberBox::Kind::whole, highestNumber),
        new NumberBox(indexed("Text9", index), NumberBox::Kind::decimal, highestNumber)};
    auto* estimate = platform::as("figure", named(new Label, "Label35", index));
    const auto calculaTempsEstimat = [=] { estimate->setText(leader.timeFor(row.laps->whole()).text()); };
    row.laps->setNumber(group.voltes);
    row.km->setNumber(group.km);
    if (inRace)
        calculaTempsEstimat();
    platform::on(row.laps, &NumberBox::textEdited, this, calculaTempsEstimat);
    platform::on(row.km, &NumberBox::entered, this, [this] { continue_->setFocus(); });

    grid->addWidget(named(new Label(text::lapGroupNumber.with(index + 1)), "Label30", index), index + 1, 0);
    int column = 0;
    for (NumberBox* box : {row.laps, row.km}) {
        box->setEnabled(inRace);
        box->setFixedWidth(80);
        grid->addWidget(box, index + 1, ++column);
    }
    grid->addWidget(estimate, index + 1, 3, Qt::AlignRight);
    return row;
}

racedata::LapSetup LapsDialog::entered() const
{
    racedata::LapSetup setup = setup_;
    for (size_t index = 0; index < rows_.size(); ++index)
        if (const auto& [laps, km] = rows_[index]; laps->isEnabled()) {
            setup.groups[index].voltes = laps->whole();
            setup.groups[index].km = km->number();
        }
    return setup;
}

void LapsDialog::accept()
{
    for (const auto& [laps, km] : rows_)
        if (NumberBox* wrong = platform::firstWrong({laps, km}); wrong || (laps->isEnabled() && laps->whole() == 0)) {
            say(wrong ? wrong->problem() : QString(text::faltaElNumeroDeVoltes), wrong ? wrong : laps);
            return (wrong ? wrong : laps)->setFocus();
        }
    setup_ = entered();
    close();
    changed_(setup_);
}

bool LapsDialog::mayClose()
{
    return entered() == setup_ || common::leavesUnstored(this);
}

}
