// What stands where in the window, its menus, and what its panels tell each other.
#include "capture/texts.h"
#include "common/series/series_record.h"
#include "common/texts.h"
#include "common/ui/race_buttons.h"
#include "common/ui/small_programs.h"
#include "platform/ui/boxes/choice_box.h"
#include "printing/texts.h"
#include "printing/ui/form_rich_text.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "road/texts.h"
#include "screens/texts.h"
#include "timetrial/board.h"
#include "timetrial/texts.h"
#include "timetrial/timing/chronometer_lines.h"
#include "timetrial/ui/classification_panel.h"
#include "timetrial/ui/exchange/remote_menu.h"
#include "timetrial/ui/form_ravod.h"
#include "timetrial/ui/start_list_grid.h"
#include "timetrial/ui/timing/arrival_panel.h"
#include "timetrial/ui/timing/capture_log_dialog.h"
#include "timetrial/ui/timing/capture_panel.h"
#include "timetrial/ui/timing/captured_panel.h"
#include "timetrial/ui/timing/chip_panel.h"
#include "tools/texts.h"

#include <QGridLayout>

namespace timetrial {

using common::Job;
using platform::Command;
using platform::Figure;
using platform::on;
using State = TrialClock::State;

void FormRavod::layOutBand()
{
    races_ = new common::RaceButtons("Command52");
    if (trial_.hasTwoRaces())
        races_->offer(1, 2);
    addToBand(races_);

    QStringList points;
    if (trial_.isDownhill())
        points = {text::primeraSerieDeDescens, text::segonaSerieDeDescens};
    for (int point = 0; trial_.hasIntermediatePoints() && point <= racedata::intermediatePoints; ++point)
        points.append(nameOfPoint(point));
    point_ = new platform::ChoiceBox("Command32", points);
    point_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    point_->setFocusPolicy(Qt::TabFocus);
    addToBand(point_);
    point_->setVisible(!points.isEmpty());

    const auto mayBeSet = [this] { return !trial_.track() && !timekeeper_.clock().runs(); };
    const auto minute = [this](int minutes) {
        return [this, minutes] {
            timekeeper_.clock().addMinutes(minutes);
            displayClock();
        };
    };
    for (const Command& command :
        {Command("Command7(1)", "−", minute(-1)).withTip(text::restaMinutValorCronometre),
            Command("Command7(0)", "+", minute(1)).withTip(text::incrementaMinutValorCronometre),
            Command("Command8", text::startTheClock, [this] { startClock(); }).withTip(text::posarEnMarxaElCronometre)})
        addToBand(commands().button(command.shownWhen(mayBeSet)));

    clock_ = new Figure("Label2(0)", text::tempsDeCursa, Figure::Size::clock);
    addToBand(clock_);
    clock_->setVisible(!hasOnlyStartOrder());
}

void FormRavod::layOut()
{
    auto* sources = new QHBoxLayout;
    sources->setSpacing(16);
    sources->addWidget(captured_, 1);
    sources->addWidget(capture_);
    sources->addWidget(chips_);

    grid_ = new QGridLayout;
    grid_->setHorizontalSpacing(16);
    grid_->setVerticalSpacing(8);
    grid_->addWidget(arrival_, 0, 0, 1, 2, Qt::AlignTop); // as high as the message in it needs
    grid_->addWidget(startList_, 1, 0, 2, 2);
    grid_->addLayout(sources, 0, 2, 2, 1);
    grid_->addWidget(classification_, 2, 2);
    grid_->setRowStretch(2, 1);
    grid_->setColumnStretch(0, 1);
    body()->addLayout(grid_, 1);

    captured_->setVisible(!trial_.track());
    if (hasOnlyStartOrder()) {
        for (QWidget* part : std::initializer_list<QWidget*>{arrival_, capture_, classification_})
            part->hide();
        grid_->setHorizontalSpacing(0);
        return;
    }
    if (trial_.track())
        sources->setAlignment(capture_, Qt::AlignTop);
    else
        grid_->setRowMinimumHeight(1, 24); // the captured times reach a row below the bib box's sheet
    arrival_->lowestRow()->insertWidget(0, takeMessageLine(), 1);
    grid_->setColumnStretch(0, 39);
    grid_->setColumnStretch(1, 21);
    grid_->setColumnStretch(2, 39);
}

void FormRavod::layOutFooter()
{
    addToFooter(entered_ = new Figure("Label16(0)", text::corredorsInscrits));
    addToFooter(drawn_ = new Figure("Label16(2)", text::corredorsSortejats));
    addToFooter(classified_ = new Figure("Label16(1)", text::classificats));
    for (Figure* count : {entered_, drawn_})
        count->setContentsMargins(0, 0, 16, 0);
    if (hasOnlyStartOrder()) {
        classified_->hide();
        addButton(Command("Command42", text::sortir, [this] { close(); }), Role::main);
        return;
    }

    const auto mayBeTransferred = [this] { return mayTransfer(); };
    const Command automatic(
        "Command35", text::actualizaEnAutomatic, [this] { screens_.setAutomatic(!screens_.isAutomatic()); });
    addToFooter(
        commands().checkBox(automatic.ticked([this] { return screens_.isAutomatic(); }).shownWhen(mayBeTransferred)),
        Qt::AlignRight);
    addButton(Command("Command5", text::sortir, [this] { close(); }));
    addButton(Command::menu("Command13(0)", text::imprimir, reportMenus(desk_).front().entries));
    addButton(Command("Command24", text::updateWithEsc, [this] { screens_.update(); })
                  .withTip(text::actualitzaResultatsAltraPantalla)
                  .when([this] { return mayTransfer() && !screens_.isAutomatic(); }),
        Role::main);
}

void FormRavod::connectPanels()
{
    for (QWidget* list : std::initializer_list<QWidget*>{startList_, captured_->grid(), classification_->grid()})
        taking_.listenIn(list);
    commands().setContextMenu(startList_, "modif");
    startList_->setFocusPolicy(Qt::TabFocus); // what is being typed goes on behind its menu
    for (QAction* entry : findChildren<QAction*>())
        on(entry, &QAction::triggered, this, [this] {
            taking_.forgetBibOf(startList_->selected());
            const bool awaitsTime = focusWidget() == arrival_->timeBox() && timekeeper_.awaited();
            if (!awaitsTime || taking_.hasHalfTime())
                arrival_->bibBox()->setFocus();
        });

    on(&taking_, &TimeTaking::changed, this, [this] { display(); });
    on(&taking_, &TimeTaking::timed, this, [this](const Row& starter) { afterTime(starter); });
    on(chips_, &ChipPanel::changed, this, [this] {
        capture_->setVisible(!chips_->isConnected());
        chips_->setVisible(chips_->isConnected());
        arrival_->bibBox()->setFocus();
    });
    on(chips_, &ChipPanel::timed, this, [this](const std::vector<Row>& starters) {
        display();
        for (const Row& starter : starters)
            afterTime(starter);
    });

    on(arrival_, &ArrivalPanel::dorsalTyped, this, [this](int dorsal) { awaitDorsal(dorsal); });
    on(startList_, &StartListGrid::picked, this, [this](const Row& starter) { pick(starter); });
    on(startList_, &StartListGrid::clicked, this, [this] {
        if (arrival_->isTyping())
            return arrival_->bibBox()->setFocus();
        pick(startList_->selected());
        if (timekeeper_.awaited() && arrival_->isVisible())
            arrival_->timeBox()->setFocus();
        else
            startList_->setFocus();
    });
    on(startList_, &StartListGrid::chosen, this, [this] {
        if (arrival_->isVisible())
            attempt([this] { taking_.posadadesCaptura(); });
    });
    on(captured_->grid(), &platform::Grid::editingEnded, this, [this] {
        if (focusWidget() == captured_->grid())
            arrival_->bibBox()->setFocus();
    });
    on(classification_, &ClassificationPanel::displayed, this, [this](int count) { classified_->setValue(count); });
    on(classification_, &ClassificationPanel::widthChosen, this, [this](bool wide) { setWide(wide); });
    on(classification_, &ClassificationPanel::viewChosen, this, [this] { arrival_->bibBox()->setFocus(); });
    on(point_, &QComboBox::activated, this, [this](int place) { attempt([&] { choosePoint(place); }); });
    on(races_, &common::RaceButtons::chosen, this, [this](int number) {
        attempt([&] { trial_.chooseRace(number); });
        desk_.display();
        screens_.resultEntered();
    });
}

std::vector<Command> FormRavod::menus()
{
    if (hasOnlyStartOrder())
        return {startOrderMenu(desk_), modifyMenu(desk_)};

    const auto handOver = [this] { openScreen(); };
    const auto mayBeHandedOver = [this] { return mayTransfer(); };
    // In a series by time there is no live page, and both entries hand the race to the screens.
    const Command page = common::isOfSeriesByTime(race())
        ? Command("Command25(2)", text::liveWebPage, handOver).when(mayBeHandedOver)
        : Command("Command25(2)", text::liveWebPage, [this] {
              livePage_.isOn() ? livePage_.turnOff() : livePage_.turnOn();
          }).ticked([this] {
                return livePage_.isOn();
            }).when([this] { return !trial_.track(); });
    return {
        optionsMenu(),
        startOrderMenu(desk_),
        modifyMenu(desk_),
        remoteMenu(desk_),
        Command::menu("menuPantalla", text::activarPantalla,
            {Command("Command25(1)", text::handOverToScreens, handOver).when(mayBeHandedOver),
                Command("board", text::resultsScreen, [this] { showBoard(); }).shownWhen([this] {
                    return hasBoard(trial_);
                }),
                page}),
    };
}

Command FormRavod::optionsMenu()
{
    const auto isIn = [this](State state) { return [this, state] { return timekeeper_.clock().state() == state; }; };
    const auto pausing = [this](bool paused) { return [this, paused] { timekeeper_.clock().setPaused(paused); }; };
    const auto goingOn = [this](const QString& name, const platform::Text& caption, Job job) {
        return leadingTo(job, name, caption).shownWhen([this] { return !trial_.track(); });
    };
    const auto openLog = [this] {
        const auto reuse = [this](const capture::AlgeLine& line, int dorsal) {
            const bool everyChannelFinishes
                = capture::ChronometerSetup::read(chronometerSetupFile(race())).everyChannelFinishes;
            taking_.take([&] { return timetrial::reuse(timekeeper_, line, dorsal, everyChannelFinishes); });
        };
        open(new CaptureLogDialog(trial_, {this, reuse}, this));
    };

    const auto openHelp = [this] {
        const common::Installation& installation = race().installation();
        open(new printing::FormRichText(
            installation.folders(), {installation.helpFile("cronometraje.rtf"), text::timingHelp}, this));
    };

    std::vector<Command> entries = seriesCommands(desk_);
    entries.insert(entries.end(),
        {
            Command::separator(),
            Command("Command34(1)", text::pararMomentaniamentElCronometre, pausing(true)).when(isIn(State::running)),
            Command("Command34(0)", text::tornarPosarCronometreMarxa, pausing(false)).when(isIn(State::paused)),
            Command("menu1", text::pararCronometre, [this] { stopClock(); }).when(std::not_fn(isIn(State::stopped))),
            Command("Command21", text::tempsCapturatsPerCronometreAlge, openLog),
            Command::separator(),
        });
    for (const Command& command : reportMenus(desk_))
        entries.push_back(command);
    entries.insert(entries.end(),
        {
            Command("Command25(0)", text::timeCalculatorEntry, common::starter(common::SmallProgram::timeCalculator)),
            Command("help", text::timingHelp, openHelp),
            Command::separator(),
            goingOn("Command11", text::entrarEnModulInscripcions, Job::registrations),
            goingOn("Command12", text::entrarAlModulEntradaDeDades, Job::finishEntry).when([this] {
                return !trial_.isDownhill();
            }),
            goingOn("Command6", text::entrarAlModulDeClassificacions, Job::classifications),
            Command("menu4", text::sortida, [this] { close(); }),
        });
    return Command::menu("menuOp", text::opcions, entries);
}

}
