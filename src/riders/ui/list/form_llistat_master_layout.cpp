// What stands where in the window, its menus and tools, and what its bars ask of it.
#include "common/texts.h"
#include "racedata/masters/licence_files.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"
#include "riders/ui/list/club_bar.h"
#include "riders/ui/list/form_llistat_master.h"
#include "riders/ui/list/list_actions.h"
#include "riders/ui/list/mark_chooser.h"
#include "riders/ui/list/quick_entry_panel.h"
#include "riders/ui/list/rider_commands.h"
#include "riders/ui/list/step_bar.h"
#include "riders/ui/list/view_bar.h"

#include <QScreen>
#include <QToolBar>
#include <QVBoxLayout>

#include <map>

namespace riders {

using common::Job;
using platform::Command;
using platform::indexed;
using platform::on;

namespace {

const struct {
    int index;
    Job job;
    platform::Text caption;
    platform::Text tip;
} jobButtons[] = {
    {0, Job::raceData, text::raceSettings, text::entrarModulDadesCursa1875},
    {2, Job::lapTiming, text::lapTiming, text::programaEntradaTempsEnDirecteBtt},
    {5, Job::timeTrialTiming, text::timeTrialTiming, text::programaEntradaTempsCriYDescens},
};

}

void FormLlistatMaster::layOut(const platform::Clock& clock)
{
    addToolBar();
    if (list_.setting().isRace())
        body()->addWidget(entryPanel_ = new QuickEntryPanel(clock));
    auto* aboveList = new QHBoxLayout;
    aboveList->setSpacing(24);
    aboveList->addWidget(view_ = new ViewBar, 1);
    aboveList->addWidget(club_ = new ClubBar);
    body()->addLayout(aboveList);
    body()->addWidget(grid_, 1);
    addToBand(view_->raceButtons());
    addToFooter(steps_ = new StepBar(grid_, commands()));
    addJobButtons();
    connectBars();
    connectGrid();
    // As many riders as the screen has room for.
    resize(1280, screen()->availableSize().height() * 9 / 10);
}

void FormLlistatMaster::connectBars()
{
    on(steps_, &StepBar::bibSought, this, [this](const QString& bib) { search(desk_, listSearches().front(), bib); });

    on(view_, &ViewBar::raceChosen, this, [this](int number) { attempt([&] { chooseRace(number); }); });
    on(view_, &ViewBar::sortedChosen, this, [this](bool sorted) {
        list_.setSorted(sorted);
        display();
    });
    on(view_, &ViewBar::repeatedBibsChosen, this, [this](bool allowed) {
        race().changeRecord([&](common::RegistreCursa& record) { record.dorsalsRepetits = allowed; });
    });
    on(view_, &ViewBar::trackEventsChosen, this,
        [this](bool chosen) { setMode({chosen ? ListAction::trackEvents : ListAction::none}); });
    on(view_, &ViewBar::columnsChosen, this, [this](ColumnSet set) {
        list_.showColumns(set);
        display();
    });
    on(club_, &ClubBar::changeWanted, this,
        [this](ClubChange change, const QString& club) { changeClubs(desk_, change, club); });

    if (!entryPanel_)
        return;
    on(entryPanel_, &QuickEntryPanel::byChosen, this, [this] { displayRider(); });
    // Whoever enters riders has done with changing them.
    on(entryPanel_, &QuickEntryPanel::focused, this, [this] { setMode({}); });
}

void FormLlistatMaster::connectGrid()
{
    const auto runOnCurrent = [this](ListAction action) { attempt([&] { run({.action = action}); }); };
    on(grid_, &ListGrid::currentRowChanged, this, [this] { displayRider(); });
    on(grid_, &ListGrid::doubleClicked, this, [=, this] { runOnCurrent(mode_.onDoubleClick(entryBy())); });
    on(grid_, &ListGrid::enterPressed, this, [=, this] { runOnCurrent(mode_.onEnter(entryBy())); });
    on(grid_, &ListGrid::deletePressed, this, [=, this] {
        if (state().has(Needs::riders))
            runOnCurrent(ListAction::deleteRiders);
    });
    on(grid_, &ListGrid::letterTyped, this, [this](QChar letter) { takeLetter(letter); });
    on(grid_, &ListGrid::titleClicked, this, [this](Col column) {
        if (column == Col::difTemps && entryPanel_)
            run({.action = ListAction::startOffsets});
        else if ((list_.isSorted() || !entryPanel_) && list_.sortBy(column))
            display();
    });
    on(grid_, &ListGrid::viewChosen, this, [this](int identity, int team) {
        list_.setView({ColumnSet::format, identity, team});
        display();
        grid_->setFocus();
    });
    grid_->setContextMenuPolicy(Qt::CustomContextMenu);
    on(grid_, &QWidget::customContextMenuRequested, this, [this](const QPoint& point) {
        if (!list_.activeFilter())
            commands().popUp("MenuModificar", grid_->viewport()->mapToGlobal(point));
    });
}

void FormLlistatMaster::addJobButtons()
{
    addButton(Command("Command2(3)", text::sortida.caption(), [this] {
        close();
    }).withTip(text::sortlirMenuPrincipalCreaCopiaSeguretat));
    if (racedata::licenceSource(list_.table().name()))
        addButton(
            commandOf(MenuEntry{"loadLicences", -1, text::loadLicences, ListAction::loadMaster, Needs::wholeList}),
            Role::main);
    if (!list_.setting().isRace())
        return;
    const common::RaceKind& kind = list_.setting().kind;
    const bool isTimed = !rules::withoutTiming.holdsFor(kind);
    const std::map<Job, bool> isUsed = {
        {Job::lapTiming, isTimed},
        {Job::timeTrialTiming, isTimed && rules::startsApart.holdsFor(kind)},
    };
    for (const auto& [index, job, caption, tip] : jobButtons) {
        const QString name = indexed("Command2", index);
        const Command command = leadingTo(job, name, caption.caption())
                                    .withTip(tip)
                                    .when([used = !isUsed.contains(job) || isUsed.at(job)] { return used; });
        addButton(command, Role::quiet);
    }
    const QString next = "Command2(1)";
    addButton(list_.setting().mode == ListSetting::Mode::track
            ? leadingTo(Job::trackEntries, next, text::trackEntries.caption()).withTip(text::trackEntriesTip)
            : leadingTo(Job::finishEntry, next, text::finishEntryJob.caption())
                  .withTip(text::entrarModulEntradaDadesCorredors),
        Role::main);
}

void FormLlistatMaster::addToolBar()
{
    std::vector<Command> tools;
    for (const ListTool& tool : listTools(list_.setting()))
        tools.push_back(commandOf(tool));
    const auto isFiltered = [this] { return state().isFiltered; };
    const auto toggleFilter = [=, this] { isFiltered() ? endFilter() : dropMenu("menuEdicio", "Toolbar1(17)"); };
    tools.push_back(Command("Toolbar1(17)", text::startFilter, toggleFilter)
                        .when([=, this] { return state().has(isFiltered() ? Needs::nothing : Needs::chosenRace); })
                        .ticked(isFiltered)
                        .captioned([=] { return isFiltered() ? text::endFilter : text::startFilter; })
                        .withTip(text::ferUnaBusquedaDeterminada)
                        .withPicture("filter"));
    QToolBar* bar = commands().addToolBar("Toolbar1", tools);

    if (holds(When::raceOrSeriesMaster, list_.setting())) {
        bar->addWidget(marks_ = new MarkChooser);
        on(marks_, &QComboBox::activated, this, [this] { setMode(marks_->mode()); });
    }
    if (holds(When::master, list_.setting())) {
        const auto isOn = [this] { return state().marksSanctions; };
        const auto toggle = [=, this] { setMode({isOn() ? ListAction::none : ListAction::sanction}); };
        commands().addTools(bar,
            {Command("Command3(1)", text::toolSanctions, toggle)
                    .ticked(isOn)
                    .withTip(text::activaBotoMarcarDblClicCorredors)});
    }
}

Command FormLlistatMaster::commandOf(const MenuEntry& entry)
{
    if (entry.isLine())
        return Command::separator();
    Command command(indexed(entry.name, entry.index), entry.said());
    if (entry.action != ListAction::none)
        command.run = [this, entry] { run(entry); };
    command.isMenu = entry.isMenu();
    for (const MenuEntry& within : entry.entries)
        command.entries.push_back(commandOf(within));
    return command.when([this, needs = entry.needs] { return state().has(needs); });
}

/// A button that stays pressed works on the current rider, and then on every one who is chosen. A click releases it
/// over the rider on whom it worked last.
Command FormLlistatMaster::commandOf(const ListTool& tool)
{
    const MenuEntry& entry = tool.entry;
    Command command = commandOf(entry).withTip(tool.tip).withPicture(tool.picture);
    if (!command.run)
        return command;
    const auto isPressed = [this, action = entry.action] { return mode_.action == action; };
    command.run = [this, entry, isPressed, stays = tool.stays] {
        const ListRow rider = grid_->current();
        const bool releases = isPressed() && (!rider || rider->id == workedOn_);
        setMode({stays && !releases ? entry.action : ListAction::none});
        if (!releases)
            run(entry);
        else if (entryBy())
            steps_->takeFocus(); // what is typed for the command all the same is nobody to be entered
    };
    if (entry.action == ListAction::openMenu)
        return command.when([this, menu = entry.about] { return commands().isOn(menu); });
    return tool.stays ? command.ticked(isPressed) : command;
}

void FormLlistatMaster::dropMenu(const QString& menu, const QString& button)
{
    const auto* above = findChild<QWidget*>(button);
    commands().popUp(menu, above->mapToGlobal(above->rect().bottomLeft()));
}

}
