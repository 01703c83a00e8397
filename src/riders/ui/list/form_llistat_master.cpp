#include "riders/ui/list/form_llistat_master.h"

#include "common/values/names.h"
#include "platform/text/dotted.h"
#include "platform/ui/boxes/enter_key.h"
#include "printing/official/master_dates.h"
#include "racedata/masters/licence_files.h"
#include "racedata/texts.h"
#include "riders/changes/leaving.h"
#include "riders/entry/entry_rules.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"
#include "riders/ui/changes/rider_events_window.h"
#include "riders/ui/list/club_bar.h"
#include "riders/ui/list/list_actions.h"
#include "riders/ui/list/mark_chooser.h"
#include "riders/ui/list/quick_entry_panel.h"
#include "riders/ui/list/rider_commands.h"
#include "riders/ui/list/step_bar.h"
#include "riders/ui/list/view_bar.h"
#include "setup/race/active_master.h"

#include <QKeyEvent>
#include <QScreen>
#include <QToolBar>
#include <QVBoxLayout>

#include <algorithm>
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

/// "  (1995)   31 anys"
QString ageText(const QString& codiUCI)
{
    const int year = QDate::currentDate().year();
    const auto age = ageOf(codiUCI, year);
    return age ? QString("  (%1)   %2 %3").arg(year - *age).arg(*age).arg(text::anys.trimmed()) : QString();
}

}

FormLlistatMaster::FormLlistatMaster(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed,
    QWidget* opener, const common::Handover& handed, const platform::Clock& clock)
    : JobWindow("formLlistatMaster", race, std::move(closed), opener)
    , installation_(race->installation())
    , masters_(std::make_shared<racedata::Masters>(installation_))
    , master_(racedata::masterOf(*race))
    , list_(race, master_)
    , awaitsRace_(list_.race().numCursa.has_value())
{
    if (race->record().isStageRace())
        untilLeft_.emplace(*race, Job::registrations);
    layOut(clock);
    if (handed.dorsal && entryBy()) {
        entryPanel_->setText(QString::number(*handed.dorsal));
        entryPanel_->takeFocus();
    }
}

FormLlistatMaster::FormLlistatMaster(const common::Installation& installation, const racedata::MasterChoice& master,
    platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("formLlistatMaster", nullptr, std::move(closed), opener)
    , installation_(installation)
    , masters_(std::make_shared<racedata::Masters>(master.path))
    , master_(master)
    , list_(RiderTable(master, masters_), master)
{
    layOut();
    if (master.nom == racedata::nameOfSeriesMaster)
        report(text::riddenDataComesFromRaces);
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
    addToFooter(steps_ = new StepBar(grid_));
    addJobButtons();
    connectBars();
    connectGrid();
    // As many riders as the screen has room for.
    resize(1280, screen()->availableSize().height() * 9 / 10);

    list_.setView(savedView(installation_.folders()));
    if (entryPanel_)
        intake_.emplace(desk_, *entryPanel_, masters_, master_, clock);
    takeSetting();
    displayFromTheTop();
    takeFocus();
    attempt([this] {
        list_.anotaEntradaFull();
        if (list_.table().isRace())
            printing::dadesActaMasters(race());
    });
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
    on(grid_, &ListGrid::letterTyped, this, [this](QChar letter) {
        // A name begins like this; a letter alone leads to the first rider with it.
        if (const QString name = letters_.isTyped() ? typedLetter_ + letter : QString(); !name.isEmpty() && entryBy()) {
            letters_.end();
            return entryPanel_->typeOn(name);
        }
        letters_.goOn();
        typedLetter_ = letter;
        if (const int row = list_.goToLetter(letter); row >= 0) {
            display(list_.rows()[size_t(row)]->id);
            grid_->scrollTo(grid_->currentIndex(), ListGrid::PositionAtTop);
        }
    });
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
    Command command(indexed(entry.name, entry.index), entry.caption);
    if (entry.action != ListAction::none)
        command.run = [this, entry] { run(entry); };
    command.isMenu = entry.isMenu();
    for (const MenuEntry& within : entry.entries)
        command.entries.push_back(commandOf(within));
    return command.when([this, needs = entry.needs] { return state().has(needs); });
}

/// A button that stays pressed works on the current rider, and then on every one who is chosen.
Command FormLlistatMaster::commandOf(const ListTool& tool)
{
    const MenuEntry& entry = tool.entry;
    Command command = commandOf(entry).withTip(tool.tip).withPicture(tool.picture);
    if (!command.run)
        return command;
    const auto isPressed = [this, action = entry.action] { return mode_.action == action; };
    command.run = [this, entry, isPressed, stays = tool.stays] {
        const bool releases = isPressed();
        setMode({stays && !releases ? entry.action : ListAction::none});
        if (!releases)
            run(entry);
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

void FormLlistatMaster::takeSetting()
{
    std::vector<Command> menus;
    for (const MenuEntry& menu : listMenus(list_.setting(), installation_.raceCategories()))
        menus.push_back(commandOf(menu));
    commands().setMenus(menus);
    if (marks_)
        marks_->offer(list_.setting());
    view_->build(list_);
    if (mode_.mark && !holds(mode_.mark->when, list_.setting()))
        mode_ = {};
    if (intake_)
        intake_->followList();
}

void FormLlistatMaster::askForCategories()
{
    if (holds(When::masterPrincipal, list_.setting()) && !list_.rows().empty())
        commands().popUp("MenuSeleccionarMaster", grid_->viewport()->mapToGlobal(QPoint(16, 8)));
}

void FormLlistatMaster::refresh(common::Changes what)
{
    if (what & common::Change::settings) {
        const ListSetting before = list_.setting();
        list_.refreshSetting(master_);
        // Whatever another computer stores is told as a change of everything; open menus stay open.
        if (list_.setting().record != before.record)
            takeSetting();
    }
    list_.refresh();
    display();
}

ListState FormLlistatMaster::state() const
{
    return {!list_.rows().empty(), list_.activeFilter() != nullptr, awaitsRace_, mode_.action == ListAction::sanction,
        !list_.setting().clas()[0].isEmpty()};
}

std::optional<EntryBy> FormLlistatMaster::entryBy() const
{
    return entryPanel_ && state().has(Needs::chosenRace) ? std::optional(entryPanel_->by()) : std::nullopt;
}

void FormLlistatMaster::takeFocus()
{
    if (entryBy())
        entryPanel_->takeFocus();
    else
        grid_->setFocus();
}

void FormLlistatMaster::display(int rider)
{
    grid_->display(list_, rider);
    const ListState now = state();
    commands().refresh();
    if (marks_) {
        marks_->setEnabled(now.has(Needs::nothing));
        marks_->display(mode_);
    }
    view_->display(list_);
    view_->showTrackEvents(mode_.action == ListAction::trackEvents);
    steps_->setEnabled(now.has(Needs::riders));
    club_->setEnabled(now.has(Needs::riders));
    if (entryPanel_) {
        entryPanel_->setEnabled(entryBy().has_value());
        entryPanel_->setHint(awaitsRace_ ? text::triaLaCursaQueCorrera.trimmed() : QString());
        entryPanel_->setCount(int(list_.rows().size()));
    }
    displayTitle();
    displayRider();
}

void FormLlistatMaster::displayFromTheTop()
{
    display(list_.rows().empty() ? 0 : list_.rows().front()->id);
}

void FormLlistatMaster::displayTitle()
{
    const ListSetting& setting = list_.setting();
    QStringList detail = {(setting.isRace() ? text::fullInscripcions : text::mantenimentMaster).caption(),
        setting.isRace() ? setting.record.categoriaCursa : list_.kindOfRace()};
    if (const ListRace& race = list_.race(); race.number > 0) {
        detail << text::raceOfEvent.with(race.number);
        if (race.km > 0)
            detail << QLocale().toString(race.km) + " Km";
    }
    detail << list_.filterText();
    setTitle(setting.isRace() ? setting.record.titolCursa : list_.table().title(), platform::dotted(detail));
    setBandNote(intake_ ? intake_->masterTitle() : QString());
}

void FormLlistatMaster::displayRider()
{
    const ListRow rider = grid_->current();
    QStringList status = {text::corredorsInscrits.caption() + QString(" : %1").arg(list_.rows().size()), {}, {}};
    // Or an empty list would look as if nobody had entered. The whole list of a divided event has them among the
    // others.
    if (const int others = list_.setting().isRace() && !list_.activeFilter() ? list_.notAdmitted() : 0) {
        const bool areAmongThem = std::ranges::any_of(
            list_.rows(), [this](const ListRow& listed) { return !list_.admits(listed->categoria); });
        status[0] += (areAmongThem ? ",  " : "  +  ") + text::notAdmittedToo.with(others);
    }
    if (rider) {
        status[1] = QString("%1 : %2  -  %3%4")
                        .arg(text::corredorSeleccionat.caption())
                        .arg(rider->dorsal)
                        .arg(common::fullName(*rider), ageText(rider->codiUCI));
        status[2] = QString("%1 / %2").arg(grid_->currentRow() + 1).arg(list_.rows().size());
    }
    setStatus(status, 1);
    club_->setClub(rider ? rider->club : QString());
    grid_->markClub(rider && entryBy() == EntryBy::club ? rider->club : QString());
}

void FormLlistatMaster::run(const MenuEntry& entry)
{
    const ListRow rider = grid_->current();
    switch (entry.action) {
    case ListAction::showCategories:
        list_.showCategories(entry.about);
        return displayFromTheTop();
    case ListAction::chooseMaster:
        return chooseMaster(entry.about);
    case ListAction::filter: {
        const ListFilter* filter = std::get<const ListFilter*>(entry.subject);
        return askForFilter(
            desk_, *filter, [this, filter](const FilterChoice& choice) { startFilter(*filter, choice); });
    }
    case ListAction::openMenu:
        return dropMenu(entry.about, indexed(entry.name, entry.index));
    case ListAction::focusEntry:
        return takeFocus();
    case ListAction::leave:
        close();
        return;
    case ListAction::newRider:
        corredorNou(desk_, {}, [this] { takeFocus(); });
        return;
    case ListAction::toggleMark:
        if (rider) {
            const QString remark = commuta(list_.table(), *mode_.mark, rider->id, int(list_.races().size()) - 1);
            desk_.riderChanged(rider->id);
            if (!remark.isEmpty())
                say(remark);
        }
        return;
    case ListAction::trackEvents:
        if (rider)
            open(new RiderEventsWindow(desk_));
        return;
    case ListAction::enterClub:
        if (rider)
            intake_->enterClubOf(*rider);
        return;
    default:
        runOnList(desk_, entry);
    }
}

void FormLlistatMaster::setMode(const ListMode& mode)
{
    if (mode == mode_)
        return;
    mode_ = mode;
    if (const auto columns = mode.columns())
        list_.showColumns(*columns);
    display();
    if (mode.action != ListAction::none)
        grid_->setFocus();
}

void FormLlistatMaster::chooseMaster(const QString& name)
{
    const racedata::MasterChoice master = racedata::masterNamed(race(), name);
    intake_->useMaster(master);
    master_ = master;
    setup::desaMaster(race(), name);
    list_.refreshSetting(master_);
    takeSetting();
    display();
    takeFocus();
}

void FormLlistatMaster::chooseRace(int number)
{
    list_.showRace(number);
    awaitsRace_ = awaitsRace_ && number == 0;
    intake_->followList();
    displayFromTheTop();
    takeFocus();
}

void FormLlistatMaster::startFilter(const ListFilter& filter, const FilterChoice& choice)
{
    list_.filter(filter, choice);
    // Its button is off now.
    if (mode_.action != ListAction::toggleMark)
        mode_ = {};
    displayFromTheTop();
    grid_->setFocus();
}

void FormLlistatMaster::endFilter()
{
    list_.endFilter();
    display();
    takeFocus();
}

void FormLlistatMaster::keyPressEvent(QKeyEvent* event)
{
    // Neither the list nor a button has any use for figures.
    if (entryBy() && common::isFigure(*event))
        return entryPanel_->typeOn(event->text());
    // The box for riders keeps the focus; the next one is typed there.
    if (!platform::isEnter(*event) || !entryPanel_ || !entryPanel_->boxHasFocus())
        JobWindow::keyPressEvent(event);
}

void FormLlistatMaster::changeEvent(QEvent* event)
{
    JobWindow::changeEvent(event);
    // Nobody tells of licence holders whom another program has stored, or a load that was cancelled too late.
    if (event->type() == QEvent::ActivationChange && isActiveWindow() && !entryPanel_)
        platform::guarded(this, [this] { desk_.changed(); });
}

/// One step back at a time.
void FormLlistatMaster::leave()
{
    const bool complained = complains();
    say({});
    if (intake_)
        intake_->forgetRefused();
    if (mode_.action == ListAction::sanction)
        setMode({});
    else if (list_.activeFilter())
        endFilter();
    else if (entryBy() && !entryPanel_->boxHasFocus())
        entryPanel_->takeFocus();
    else if (entryBy() && !entryPanel_->typed().isEmpty())
        entryPanel_->setText({});
    else if (!complained)
        close();
}

bool FormLlistatMaster::mayClose()
{
    QStringList problems;
    {
        const platform::Busy busy(this);
        problems = leaveList(list_.table(), list_.setting().day());
        problems += writeListFiles(list_, installation_);
    }
    if (!problems.isEmpty())
        platform::tell(this, problems.join('\n'));
    return true;
}

}
