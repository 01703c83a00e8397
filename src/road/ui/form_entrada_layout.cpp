// What stands where in the window, and what its panels ask of it.
#include "common/texts.h"
#include "common/ui/race_buttons.h"
#include "common/ui/time_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "racedata/event_race.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "road/ui/arrival_grid.h"
#include "road/ui/entry_panel.h"
#include "road/ui/form_entrada.h"
#include "road/ui/imports/import_commands.h"
#include "road/ui/side_panels.h"

#include <QApplication>
#include <QClipboard>
#include <QGridLayout>
#include <QMenuBar>
#include <QPushButton>
#include <QScreen>
#include <QStatusBar>
#include <QToolBar>

namespace road {

using common::Job;
using platform::Command;
using platform::on;

namespace {

const struct {
    int index;
    Job job;
    platform::Text caption;
    platform::Text tip;
} jobButtons[] = {
    {4, Job::none, text::sortida, text::sortirMenuPrincipalCreaCopiaSeguretat},
    {1, Job::raceData, text::raceSettings, text::entrarModulDadesCursa},
    {2, Job::registrations, text::inscripcio, text::entrarAlModulInscripcio},
    {3, Job::classifications, text::classificacions, text::entrarAlModulClassificacions},
};

}

void FormEntrada::layOut()
{
    commands().setMenus(finishMenus(desk_));
    QToolBar* tools = commands().addToolBar("Toolbar1", finishTools(desk_));
    keys_ = new EntryPanel(takeMessageLine());
    grid_ = new ArrivalGrid;
    limit_ = new LimitPanel;
    waiting_ = new WaitingList;

    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    auto* arrivals = new QVBoxLayout;
    arrivals->setSpacing(8);
    arrivals->addWidget(keys_);
    lists_ = new QHBoxLayout;
    lists_->addWidget(grid_, 1);
    arrivals->addLayout(lists_, 1);
    columns->addLayout(arrivals, 1);

    side_ = new QVBoxLayout;
    side_->setSpacing(8);
    side_->addWidget(limit_);
    onTheRoad_ = new QGroupBox(text::notArrivedYet.trimmed());
    auto* waitingSheet = new QVBoxLayout(onTheRoad_);
    waitingSheet->setContentsMargins(12, 8, 12, 12);
    waitingSheet->addWidget(waiting_);
    side_->addWidget(onTheRoad_, 1);
    columns->addLayout(side_);
    body()->addLayout(columns, 1);

    onlyWide_ = {menuBar(), tools, statusBar(), limit_, findChild<QWidget*>("band")};
    addStrip();
    addToBand(commands().button(sprintsOrHeats(desk_))); // the toolbar has no room left for it
    addRaceButtons();
    addJobButtons();
}

void FormEntrada::addRaceButtons()
{
    races_ = new common::RaceButtons("Command5");
    addToBand(races_);
    offerRaces();
    on(races_, &common::RaceButtons::chosen, this, [this](int number) { act([&] { chooseRace(number); }); });
}

void FormEntrada::offerRaces()
{
    // The ninth race has no words of its own.
    const QStringList tips = {text::nomesCorredorsPrimeraCursa, text::nomesCorredorsSegonaCursa,
        text::nomesCorredorsTerceraCursa, text::nomesCorredorsQuartaCursa, text::nomesCorredorsCinquenaCursa,
        text::nomesCorredorsSisenaCursa, text::solsCorredoresSeptimaCursa, text::solsCorredoresOctavaCursa};
    // Races with types of their own are never entered together.
    const int first = rules::racesHaveOwnTypes.holdsFor(race().kind().category) ? 1 : 0;
    races_->offer(first, racedata::racesOf(race().record(), race().kind()),
        (QStringList(text::totsElsCorredors) + racedata::tipsOfRaces(race(), tips)).mid(first));
    races_->setCurrent(entry_->book().number());
}

/// Below the side panels, so that the arrivals have the whole height.
void FormEntrada::addJobButtons()
{
    auto* grid = new QGridLayout;
    side_->addLayout(grid);
    for (int place = 0; const auto& each : jobButtons) {
        const Command leave = leadingTo(each.job, platform::indexed("Command2", each.index), each.caption.caption());
        QPushButton* button = commands().button(leave.withTip(each.tip));
        if (each.job == Job::classifications)
            platform::as("main", button);
        grid->addWidget(button, place / 2, place % 2);
        ++place;
        onlyWide_.push_back(button);
    }
}

void FormEntrada::addStrip()
{
    strip_ = new QWidget;
    auto* column = new QVBoxLayout(strip_);
    column->setContentsMargins({});
    for (const Command& command : {removeFromStrip(desk_),
             Command("Command13(0)", text::classificacions, [this] { goOnWith({Job::classifications}); }),
             Command("Command13(2)", text::wideWindow, [this] { act([this] { setNarrow(false); }); })})
        column->addWidget(commands().button(command));
    strip_->hide();
    body()->addWidget(strip_);
}

void FormEntrada::setNarrow(bool narrow)
{
    if (narrow)
        wideGeometry_ = geometry();
    for (QWidget* widget : onlyWide_)
        widget->setVisible(!narrow);
    strip_->setVisible(narrow);
    keys_->setNarrow(narrow);
    grid_->setNarrow(narrow);
    // The two lists stand side by side below the boxes.
    (narrow ? lists_ : side_)->insertWidget(1, onTheRoad_, 1);
    waiting_->setColumnHidden(1, narrow);
    display();
    if (!narrow) {
        setGeometry(wideGeometry_);
        return;
    }
    // How narrow it can be is known once all panels have been laid out anew.
    for (QWidget* panel : {static_cast<QWidget*>(keys_), onTheRoad_})
        for (QWidget* around = panel; around != this; around = around->parentWidget()) {
            around->layout()->activate();
            around->updateGeometry();
        }
    layout()->activate();
    const QRect screen = this->screen()->availableGeometry();
    const int width = minimumSizeHint().width();
    setGeometry(screen.right() - width + 1, screen.top(), width, screen.height());
}

void FormEntrada::connectPanels()
{
    on(keys_, &EntryPanel::entered, this, [this](FinishBox box, const QString& typed) {
        platform::EntryBox* edit = keys_->boxOf(box);
        const auto* time = edit->isModified() ? dynamic_cast<common::TimeBox*>(edit) : nullptr;
        const bool isChangedAtItsEnd = time && time->isChangedAtItsEnd();
        edit->setModified(false); // it has its Enter
        act([&] {
            if (!time)
                entry_->enter(box, typed);
            else if (isChangedAtItsEnd)
                entry_->enter(box, typed, ShownTime::changedAtItsEnd);
            else
                entry_->enterTyped(typed, time->typedOver());
        });
    });
    on(keys_, &EntryPanel::dorsalTaken, this, [this] {
        begunUnseen_ = takeBegunBib();
        act([&] { entry_->goToDorsal(); });
    });
    platform::EntryBox* bibBox = keys_->boxOf(FinishBox::dorsal);
    bibBox->setContextMenuPolicy(Qt::CustomContextMenu);
    on(bibBox, &QWidget::customContextMenuRequested, this, [this] { importByDorsal(desk_); });
    on(keys_, &EntryPanel::tiesChosen, this, [this](bool ties) { act([&] { entry_->setEntersTies(ties); }); });
    on(keys_, &EntryPanel::timesChosen, this, [this](bool times) { act([&] { entry_->setEntersTimes(times); }); });
    on(grid_, &ArrivalGrid::selected, this, [this](int row) {
        begunUnseen_ = takeBegunBib();
        act([&] { entry_->select(row); });
        // For whoever works out times in another program meanwhile.
        QApplication::clipboard()->setText(entry_->boxes().temps);
    });
    on(grid_, &QTableView::clicked, this, [this](const QModelIndex& cell) {
        if (entry_->asksForValues() || isDoneWithClick())
            workOn(cell.row(), &FinishEntry::click);
    });
    on(grid_, &ArrivalGrid::enterPressed, this, [this](int row) {
        if (entry_->isPressed(entry_->mode()))
            workOn(row, &FinishEntry::choose);
        else
            act([&] { entry_->cancel(); });
    });
    on(grid_, &ArrivalGrid::chosen, this, [this](int row) { chooseRow(row); });
    on(grid_, &ArrivalGrid::deletePressed, this, [this] { act([&] { entry_->doOnce(EntryMode::remove); }); });
    on(waiting_, &WaitingList::picked, this, [this](int dorsal) { act([&] { entry_->pick(dorsal); }); });
    on(waiting_, &WaitingList::pickedTwice, this, [this] { act([&] { entry_->pickAgain(); }); });
    on(limit_, &LimitPanel::percentEntered, this, [this](std::optional<double> percent) {
        if (limit_->isAncestorOf(focusWidget())) // it was Enter, which leads on
            act([&] { entry_->goToDorsal(); });
        if (percent)
            attempt([&] { entry_->setPercent(*percent); });
        limit_->display(*entry_);
    });
    on(keys_, &EntryPanel::searched, this, [this](const QString& dorsal) { act([&] { entry_->search(dorsal); }); });
    commands().setContextMenu(grid_, editMenu);
    grid_->installEventFilter(this);
    waiting_->installEventFilter(this);
}

}
