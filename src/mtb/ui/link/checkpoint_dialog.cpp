#include "mtb/ui/link/checkpoint_dialog.h"

#include "common/texts.h"
#include "mtb/link/comparison.h"
#include "mtb/race/rider_changes.h"
#include "mtb/texts.h"
#include "platform/ui/controls/options.h"
#include "platform/ui/grids/grid.h"
#include "racedata/rider.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "timetrial/texts.h"

#include <QGridLayout>
#include <QListWidget>
#include <QMouseEvent>
#include <QSet>

namespace mtb {

using namespace std::chrono_literals;
using platform::as;
using platform::Command;
using platform::Label;
using platform::named;
using platform::on;

CheckpointDialog::CheckpointDialog(Desk& desk, int number)
    : Window("Frame11", &desk.window)
    , desk_(desk)
    , bibs_(desk.race, number)
    , box_(as("big", platform::withTip(text::entradaDorsalPolsarBotoSecundariEntrar, new BibBox("Text10"))))
    , list_(named(new QListWidget, "List10"))
    , races_(new platform::Options("Option2", 0, {text::firstRace, text::secondRace, text::thirdRace}, 3))
    , withdraws_(named(new platform::CheckBox(text::posarDorsalsNoPasatsComHa), "Check11"))
{
    setTitle(text::controlDePas, QString("%1 - %2 - %3").arg(text::comprobacioDel).arg(number).arg(text::pasIntermig));
    box_->setLimits(0, racedata::highestBib);
    box_->installEventFilter(this);
    on(box_, &BibBox::entered, this, [this] {
        if (!attempt([this] { enter(); }))
            showNoted();
    });

    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    body()->addLayout(columns, 1);
    layOutBibs(columns);
    layOutResults(columns);
    addButtons();
    display();
    box_->setFocus();
    resize(1100, 640);
    // Riders cross the line meanwhile, at another computer.
    on(&desk_.race, &LapRace::passesChanged, this, [this] { showComparison(); });
    every(1s, [this] {
        if (desk_.race.readPassesAgain())
            desk_.soon(Desk::Due::classification);
    });
}

void CheckpointDialog::layOutBibs(QBoxLayout* columns)
{
    QGridLayout* noted = sheet(columns, text::bibsNoted, 2);
    noted->addWidget(box_, 0, 0, 1, 2);
    noted->addWidget(list_, 1, 0, 1, 2);
    const auto isSelected = [this] { return list_->currentRow() >= 0; };
    noted->addWidget(commands().button(Command("Command29", text::zeroBib,
                         [this] {
                             bibs_.annul(list_->currentRow());
                             display();
                         })
                                           .withTip(text::estaOpcioPosara0CualsevolDorsal)
                                           .when(isSelected)),
        2, 0);
    noted->addWidget(commands().button(Command("loadBibs", text::bibsFromFile, [this] { load(); })), 2, 1);
    on(list_, &QListWidget::currentRowChanged, this, [this] { commands().refresh(); });
}

void CheckpointDialog::layOutResults(QBoxLayout* columns)
{
    const platform::Text* const headings[]
        = {&text::dorsalsInscritsNoHanPasatPas, &text::dorsalsHanPasatPasEstanInscrits,
            &text::dorsalsHanPasatPasHanArribat, &text::dorsalsHanArribatNoHanPasat};
    QGridLayout* results = sheet(columns, text::checkpointResults, 5);
    results->addWidget(races_, 0, 0, 1, 2);
    races_->setVisible(desk_.race.timed().repeatedCategories);
    races_->changed = [this] { display(); };
    for (int index = 0; index < int(std::size(headings)); ++index) {
        const int row = 1 + 2 * (index / 2);
        auto* heading = as("caption", new Label(QString(*headings[index]).simplified()));
        heading->setWordWrap(true);
        Result result{named(new QListWidget, "List9", index), as("figure", named(new QLabel, "Label60", index))};
        result.list->setFlow(QListView::LeftToRight);
        result.list->setWrapping(true);
        result.list->setResizeMode(QListView::Adjust);
        result.list->setFocusPolicy(Qt::NoFocus);
        auto* head = new QHBoxLayout;
        head->addWidget(heading, 1);
        head->addWidget(result.count);
        results->addLayout(head, row, index % 2);
        results->addWidget(result.list, row + 1, index % 2);
        results->setRowStretch(row + 1, 1);
        results_.push_back(result);
    }
}

void CheckpointDialog::addButtons()
{
    const auto clear = [this] {
        if (!platform::confirmsLoss(this, text::estaOpcioBorraraTotaPas, text::controlDePas))
            return;
        bibs_.clear(bibs_.entries());
        display();
        box_->setFocus();
    };
    addButton(Command("Command25(2)", text::clearCheckpoint, clear).withTip(text::estaOpcioBorraraTotaPas).when([this] {
        return !bibs_.entries().isEmpty();
    }),
        Role::danger);
    addToFooter(withdraws_);
    addButton(Command("Command33", text::ferInforme, [this] {
        bibs_.storeWaiting();
        compare();
    }));
    addButton(Command("Command30", text::sortida, [this] { close(); }), Role::main);
}

/// The right button brings in a file, as the box says.
bool CheckpointDialog::eventFilter(QObject*, QEvent* event)
{
    const bool isRight
        = event->type() == QEvent::MouseButtonPress && static_cast<QMouseEvent*>(event)->button() == Qt::RightButton;
    if (isRight)
        attempt([this] { load(); });
    return isRight || event->type() == QEvent::ContextMenu;
}

void CheckpointDialog::enter()
{
    const QString typed = box_->text();
    box_->clear();
    box_->setFocus();
    if (typed.isEmpty())
        return;
    bibs_.note(typed);
    display();
}

void CheckpointDialog::load()
{
    if (!platform::confirms(this, text::opcioPotEntrarFitxerTxtDorsales, text::entradaDeDorsals))
        return;
    const auto path = platform::askForFile(this,
        {text::entradaDeDorsals, desk_.event->installation().folders().copies,
            QString(text::fitxerDeTextTxt).section(u'(', 0, 0) + "(*.txt *.TXT)"});
    if (!path)
        return;
    bibs_.add(bibsInFile(*path));
    display();
    box_->setFocus();
}

int CheckpointDialog::numCursa() const
{
    return desk_.race.timed().repeatedCategories && races_->chosen() >= 0
        ? races_->chosen() + 1
        : desk_.classification.filters().grupClassificacio;
}

void CheckpointDialog::showNoted()
{
    list_->clear();
    QSet<QString> earlier;
    for (const QString& entry : bibs_.entries()) {
        const bool again = entry.toInt() > 0 && earlier.contains(entry);
        earlier.insert(entry);
        auto* item = new QListWidgetItem(again ? entry + "   " + text::dorsalRepetit : entry, list_);
        if (again)
            item->setBackground(platform::looks::attention.ground);
    }
    list_->scrollToBottom();
}

void CheckpointDialog::display()
{
    showNoted();
    showComparison();
}

void CheckpointDialog::showComparison()
{
    report_ = CheckpointReport::of(desk_.race, bibs_.entries(), numCursa());
    const std::vector<int>* lists[]
        = {&report_.notNoted, &report_.notRegistered, &report_.notArrived, &report_.arrivedNotNoted};
    for (size_t index = 0; index < results_.size(); ++index) {
        results_[index].list->clear();
        for (const int dorsal : *lists[index])
            results_[index].list->addItem(QString::number(dorsal));
        results_[index].count->setNum(int(lists[index]->size()));
    }
    commands().refresh();
}

/// With what other computers have noted and timed.
void CheckpointDialog::compare()
{
    bibs_.refresh();
    desk_.race.catchUp();
    display();
}

/// Riders who have missed the checkpoint are out when the operator has ticked it.
bool CheckpointDialog::mayClose()
{
    if (!attempt([this] { bibs_.storeWaiting(); }))
        return platform::confirmsLoss(this, text::notedBibsWillBeLost, text::controlDePas,
            text::notedBibsWillBeLost.with(bibs_.waiting().join(u' ')));
    if (!withdraws_->isChecked())
        return true;
    compare();
    std::vector<int> missed = report_.missed;
    if (missed.empty())
        return true;
    if (!platform::confirmsLoss(this, text::missedRidersWillBeOut, text::controlDePas,
            text::missedRidersWillBeOut.with(joinedBibs(missed))))
        return false;
    return attempt([&] {
        compare(); // the others went on under the question
        std::erase_if(missed, [this](int dorsal) { return !std::ranges::binary_search(report_.missed, dorsal); });
        retiraCorredors(desk_.race, missed);
        desk_.soon(Desk::Due::classification);
    });
}

}
