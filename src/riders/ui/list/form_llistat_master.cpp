#include "riders/ui/list/form_llistat_master.h"

#include "platform/failure.h"
#include "racedata/masters/licence_files.h"
#include "racedata/texts.h"
#include "riders/entry/entry_rules.h"
#include "riders/kind_rules.h"
#include "riders/list/leaving.h"
#include "riders/texts.h"
#include "riders/ui/list/list_menu_bar.h"
#include "riders/ui/list/list_tool_bar.h"
#include "riders/ui/list/quick_entry_panel.h"
#include "riders/ui/list/rider_commands.h"
#include "riders/ui/list/selection_bar.h"
#include "riders/ui/list/table_commands.h"
#include "riders/ui/list/view_bar.h"

#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QStatusBar>
#include <QVBoxLayout>

namespace riders {

using common::Job;
using platform::named;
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
    {1, Job::finishEntry, text::finishEntryJob, text::entrarModulEntradaDadesCorredors},
};

/// "  (1995)   31 anys"
QString ageText(const QString& codiUCI)
{
    const int year = QDate::currentDate().year();
    const auto age = ageOf(codiUCI, year);
    return age ? QString("  (%1)   %2 %3").arg(year - *age).arg(*age).arg(text::anys.trimmed()) : QString();
}

}

FormLlistatMaster::FormLlistatMaster(
    std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("formLlistatMaster", race, std::move(closed), opener)
    , installation_(race->installation())
    , masters_(std::make_shared<racedata::Masters>(installation_))
    , master_(racedata::masterOf(*race))
    , list_(race, master_)
    , awaitsRace_(list_.race().numCursa.has_value())
{
    layOut();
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
}

void FormLlistatMaster::layOut()
{
    setMenuBar(menus_ = new ListMenuBar);
    addToolBar(tools_ = new ListToolBar(list_.setting()));
    if (list_.setting().isRace())
        body()->addWidget(keys_ = new QuickEntryPanel);
    body()->addWidget(view_ = new ViewBar);
    body()->addWidget(grid_, 1);
    body()->addWidget(selection_ = new SelectionBar(grid_));
    addJobButtons();
    for (size_t panel = 0; panel < status_.size(); ++panel) {
        status_[panel] = named(new QLabel, "StatusBar1", int(panel) + 1);
        status_[panel]->setTextFormat(Qt::PlainText);
        status_[panel]->setContentsMargins(10, 2, 10, 2);
        statusBar()->addWidget(status_[panel], panel == 1 ? 1 : 0);
    }
    connectBars();
    connectGrid();
    // As many riders as the screen has room for.
    resize(1280, screen()->availableSize().height() * 9 / 10);

    list_.setView(savedView(installation_.folders()));
    if (keys_)
        useMaster(master_);
    takeSetting();
    displayFromTheTop();
    takeKeys();
    act([this] { list_.anotaEntradaFull(); });
}

void FormLlistatMaster::connectBars()
{
    const auto runEntry = [this](const MenuEntry& entry) { act([&] { run(entry); }); };
    on(menus_, &ListMenuBar::chosen, this, runEntry);
    on(tools_, &ListToolBar::chosen, this, runEntry);
    on(tools_, &ListToolBar::modeChosen, this, [this](const ListMode& mode) { setMode(mode); });
    on(tools_, &ListToolBar::menuWanted, this, [this](const QString& name, QPoint at) { menus_->popUp(name, at); });
    on(tools_, &ListToolBar::filterEnded, this, [this] { endFilter(); });
    on(selection_, &SelectionBar::bibSought, this, [this](const QString& bib) { search(listSearches().front(), bib); });

    on(view_, &ViewBar::raceChosen, this, [this](int number) { act([&] { chooseRace(number); }); });
    on(view_, &ViewBar::sortedChosen, this, [this](bool sorted) {
        list_.setSorted(sorted);
        display();
    });
    on(view_, &ViewBar::repeatedBibsChosen, this, [this](bool allowed) {
        race().changeRecord([&](common::RegistreCursa& record) { record.dorsalsRepetits = allowed; });
    });
    on(view_, &ViewBar::columnsChosen, this, [this](ColumnSet set) {
        list_.showColumns(set);
        display();
    });
    on(selection_, &SelectionBar::changeWanted, this,
        [this](ClubChange change, const QString& club) { changeClubs(desk_, change, club); });

    if (!keys_)
        return;
    on(keys_, &QuickEntryPanel::submitted, this,
        [this](EntryBy by, const QString& typed) { act([&] { follow(entry_->submit(by, typed)); }); });
    on(keys_, &QuickEntryPanel::byChosen, this, [this] { displayRider(); });
    on(keys_, &QuickEntryPanel::sourceChosen, this, [this](BibSource source) { entry_->setBibSource(source); });
    // Whoever enters riders has done with changing them.
    on(keys_, &QuickEntryPanel::keysTaken, this, [this] { setMode({}); });
}

void FormLlistatMaster::connectGrid()
{
    const auto runOnCurrent = [this](Command command) { act([&] { run({.command = command}); }); };
    on(grid_, &ListGrid::currentRowChanged, this, [this] { displayRider(); });
    on(grid_, &ListGrid::doubleClicked, this, [=, this] { runOnCurrent(mode_.onDoubleClick(entryBy())); });
    on(grid_, &ListGrid::enterPressed, this, [=, this] { runOnCurrent(mode_.onEnter(entryBy())); });
    on(grid_, &ListGrid::deletePressed, this, [=, this] {
        if (state().has(Needs::riders))
            runOnCurrent(Command::deleteRiders);
    });
    on(grid_, &ListGrid::letterTyped, this, [this](QChar letter) {
        if (const int row = list_.goToLetter(letter); row >= 0) {
            display(list_.rows()[size_t(row)]->id);
            grid_->scrollTo(grid_->currentIndex(), ListGrid::PositionAtTop);
        }
    });
    on(grid_, &ListGrid::titleClicked, this, [this](Col column) {
        if ((list_.isSorted() || !keys_) && list_.sortBy(column))
            display();
    });
    on(grid_, &ListGrid::viewChosen, this, [this](int identity, int team) {
        list_.setView({ColumnSet::format, identity, team});
        display();
        grid_->setFocus();
    });
    on(grid_, &QWidget::customContextMenuRequested, this, [this](const QPoint& point) {
        if (!list_.activeFilter())
            menus_->popUp("MenuModificar", grid_->viewport()->mapToGlobal(point));
    });
}

void FormLlistatMaster::addJobButtons()
{
    QPushButton* out = addButton("Command2(3)", text::sortida.caption(), Role::quiet, [this] { close(); });
    out->setToolTip(text::sortlirMenuPrincipalCreaCopiaSeguretat.trimmed());
    if (racedata::licenceSource(list_.table().name()))
        load_
            = addButton("loadLicences", text::loadLicences, Role::main, [this] { act([this] { loadMaster(desk_); }); });
    if (!list_.setting().isRace())
        return;
    const bool isTimeTrial = rules::classifiedInTheTiming.holdsFor(list_.setting().kind);
    for (const auto& [index, job, caption, tip] : jobButtons) {
        QPushButton* button = addButton(QString("Command2(%1)").arg(index), caption.caption(),
            job == Job::finishEntry ? Role::main : Role::quiet, [this, next = job] { goOnWith({next}); });
        button->setToolTip(tip.trimmed());
        button->setFocusPolicy(Qt::TabFocus);
        leadsTo(job, button);
        if (job == Job::lapTiming || job == Job::timeTrialTiming)
            button->setEnabled((job == Job::timeTrialTiming) == isTimeTrial);
    }
}

void FormLlistatMaster::takeSetting()
{
    menus_->build(listMenus(list_.setting(), installation_.raceCategories()));
    tools_->offerMarks(list_.setting());
    view_->build(list_);
    if (mode_.mark && !holds(mode_.mark->when, list_.setting()))
        mode_ = {};
    if (entry_) {
        entry_->setPart(list_.categories(), list_.race().numCursa);
        keys_->setBibSource(entry_->bibSource(), list_.setting().kind);
    }
}

void FormLlistatMaster::takeEntry(const QString& typed)
{
    if (entryBy() && !typed.isEmpty()) {
        keys_->setText(typed);
        keys_->takeKeys();
    }
}

void FormLlistatMaster::askForCategories()
{
    if (holds(When::masterPrincipal, list_.setting()) && !list_.rows().empty())
        menus_->popUp("MenuSeleccionarMaster", grid_->viewport()->mapToGlobal(QPoint(16, 8)));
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
    return {!list_.rows().empty(), list_.activeFilter() != nullptr, awaitsRace_, mode_.command == Command::sanction};
}

std::optional<EntryBy> FormLlistatMaster::entryBy() const
{
    return keys_ && state().has(Needs::chosenRace) ? std::optional(keys_->by()) : std::nullopt;
}

void FormLlistatMaster::takeKeys()
{
    if (entryBy())
        keys_->takeKeys();
    else
        grid_->takeKeys();
}

void FormLlistatMaster::display(int rider)
{
    grid_->display(list_, rider);
    const ListState now = state();
    menus_->display(now);
    tools_->display(now, mode_);
    view_->display(list_);
    selection_->setEnabled(now.has(Needs::riders));
    if (load_)
        load_->setEnabled(now.has(Needs::wholeList));
    if (keys_) {
        keys_->setEnabled(entryBy().has_value());
        keys_->setHint(awaitsRace_ ? text::triaLaCursaQueCorrera.trimmed() : QString());
        keys_->setCount(int(list_.rows().size()));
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
    detail.removeAll({});
    setTitle(setting.isRace() ? setting.record.titolCursa : list_.table().title(), detail.join("  ·  "));
    setBandNote(entry_ ? entry_->master().title() : QString());
}

void FormLlistatMaster::displayRider()
{
    const ListRow rider = grid_->current();
    status_[0]->setText(text::corredorsInscrits.caption() + QString(" : %1").arg(list_.rows().size()));
    status_[1]->setText(rider ? QString("%1 : %2  -  %3%4")
                                    .arg(text::corredorSeleccionat.caption())
                                    .arg(rider->dorsal)
                                    .arg(rider->nomCognom(), ageText(rider->codiUCI))
                              : QString());
    status_[2]->setText(rider ? QString("%1 / %2").arg(grid_->currentRow() + 1).arg(list_.rows().size()) : QString());
    selection_->setClub(rider ? rider->club : QString());
    grid_->markClub(rider && entryBy() == EntryBy::club ? rider->club : QString());
}

void FormLlistatMaster::act(const std::function<void()>& work)
{
    say({});
    try {
        work();
    } catch (const platform::Failure& failure) {
        say(failure.message());
    }
}

void FormLlistatMaster::keyPressEvent(QKeyEvent* event)
{
    // The box for riders keeps the keys; the next one is typed there.
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!enter || !keys_ || !keys_->hasKeys())
        JobWindow::keyPressEvent(event);
}

void FormLlistatMaster::changeEvent(QEvent* event)
{
    JobWindow::changeEvent(event);
    // Nobody tells of licence holders whom another program has stored, or a load that was cancelled too late.
    if (event->type() == QEvent::ActivationChange && isActiveWindow() && !keys_)
        platform::guarded(this, [this] { desk_.changed(); });
}

/// One step back at a time.
void FormLlistatMaster::leave()
{
    say({});
    if (mode_.command == Command::sanction)
        setMode({});
    else if (list_.activeFilter())
        endFilter();
    else if (entryBy() && !keys_->hasKeys())
        keys_->takeKeys();
    else if (entryBy() && !keys_->typed().isEmpty())
        keys_->setText({});
    else
        close();
}

bool FormLlistatMaster::mayClose()
{
    QStringList problems;
    {
        const platform::Busy busy(this);
        problems = leaveList(list_.table(), list_.setting().day());
    }
    if (!problems.isEmpty())
        platform::tell(this, problems.join('\n'));
    return true;
}

}
