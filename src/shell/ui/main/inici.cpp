#include "shell/ui/main/inici.h"

#include "capture/chronometer/chronometers.h"
#include "challenge/update/series_update.h"
#include "common/office/general_settings.h"
#include "common/race/race_folder.h"
#include "common/texts.h"
#include "common/values/dates.h"
#include "mtb/leaving.h"
#include "platform/attempted.h"
#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/paths.h"
#include "platform/text/dotted.h"
#include "racedata/laps/finish_and_laps.h"
#include "results/run/classified_finish.h"
#include "riders/changes/leaving.h"
#include "riders/ui/list/form_llistat_master.h"
#include "road/leaving.h"
#include "shell/race_folders.h"
#include "shell/sport.h"
#include "shell/texts.h"
#include "shell/ui/commands/archive_commands.h"
#include "shell/ui/commands/folder_commands.h"
#include "shell/ui/main/list_panel.h"
#include "shell/ui/main/main_menus.h"
#include "shell/ui/main/race_panel.h"
#include "shell/ui/main/title_panel.h"
#include "shell/ui/main/welcome.h"
#include "timetrial/leaving.h"
#include "timetrial/texts.h"
#include "timetrial/timing/interrupted_times.h"

#include <QBoxLayout>
#include <QImageReader>
#include <QKeyEvent>
#include <QMenuBar>
#include <QPushButton>
#include <QStackedWidget>
#include <QTabBar>
#include <QTimer>
#include <QWindow>

namespace shell {

using common::Job;
using common::NextJob;
using platform::joined;
using platform::named;

namespace {

/// From the left the track challenges lead back to where one came from, so the arrow key passes over them.
class ListTabs : public QTabBar {
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Right && currentIndex() == int(List::challenges))
            setCurrentIndex(int(List::pista));
        else
            QTabBar::keyPressEvent(event);
    }
};

}

Inici::Inici(const common::Installation& installation, const JobWindows& windows, OnDrive onDrive)
    : Window("Inici")
    , installation_(installation)
    , windows_(windows)
    , onDrive_(std::move(onDrive))
    , printFolder_(installation)
{
    buildPanels();
    commands().setMenus(mainMenus(*this));

    showOffice();
    setBandNote(common::dayText(QDate::currentDate()));

    auto* clock = new QTimer(this);
    clock->setInterval(1000);
    platform::on(clock, &QTimer::timeout, this, [this] {
        lookForForeignEntries();
        lookForForeignChanges();
    });
    clock->start();
    // The last job may have been left while the disk was full. Nobody waits here for whoever holds the database.
    every(std::chrono::seconds(3), [this] {
        if (!mayBeInterrupted_ || jobWindow_)
            return;
        lookForForeignChanges(); // a folder out of reach is told there, for as long as it is
        if (mayBeInterrupted_ && hasRace() && race_->database().foreignVersionUnlessLocked())
            leaveInterruptedWindows();
    });

    resize(1280, 720);
    chooseTab(0);
    list_->takeFocus();
}

void Inici::showOffice()
{
    const auto settings = common::GeneralSettings::read(installation_.folders());
    setTitle(rulesOf(installation_.sport()).title, platform::dotted({settings.delegacio, settings.collegiAutonomic}));
    college_ = settings.collegiAutonomic;
    showCaption();
    QImageReader shield(platform::realPath(shieldInUse(installation_.folders())));
    shield.setScaledSize({44, 44});
    setBandPicture(QPixmap::fromImageReader(&shield));
}

void Inici::showCaption()
{
    setWindowTitle(race_ ? text::cursaSeleccionada + race_->record().titolCursa
                         : QString("%1  (%2)").arg(text::programaInformatic, college_));
}

void Inici::changeDrive(const QString& drive)
{
    Inici* const other = [&] {
        const platform::Busy busy(this);
        return onDrive_(drive);
    }();
    other->restoreGeometry(saveGeometry());
    open(other);
    close();
}

void Inici::buildPanels()
{
    tabs_ = named(new ListTabs, "TabStrip1");
    tabs_->setDrawBase(false);
    tabs_->setExpanding(false);
    for (const ListRules& rules : raceLists())
        tabs_->setTabToolTip(
            tabs_->addTab(platform::nameOf(installation_.folders().*rules.folder)), rules.tip.trimmed());
    body()->addWidget(tabs_);

    list_ = new ListPanel;
    right_ = new QStackedWidget;
    const bool spanish = installation_.edition().language == platform::Language::spanish;
    welcome_ = new Welcome(joined(installation_.folders().imatges, spanish ? "tapa-cas.jpg" : "tapa-cat.jpg"),
        rulesOf(installation_.sport()).title);
    racePanel_ = new RacePanel(installation_);
    titlePanel_ = new TitlePanel;
    for (QWidget* page : std::initializer_list<QWidget*>{welcome_, racePanel_, titlePanel_})
        right_->addWidget(page);
    auto* panels = new QHBoxLayout;
    panels->setSpacing(16);
    auto* left = new QVBoxLayout;
    left->setSpacing(8);
    left->addWidget(list_, 1);
    left->addWidget(takeMessageLine(MessageSize::asWritten)); // the list gives way to it, the jobs could not
    panels->addLayout(left, 4);
    panels->addWidget(right_, 5);
    body()->addLayout(panels, 1);

    platform::on(tabs_, &QTabBar::currentChanged, this, [this](int tab) { chooseTab(tab); });
    // The tab that is in front already leads back out of a series.
    platform::on(tabs_, &QTabBar::tabBarClicked, this, [this](int tab) {
        if (tab == tabs_->currentIndex())
            chooseTab(tab);
    });
    platform::on(list_, &ListPanel::chosen, this, [this](const QString& name) { choose(name); });
    platform::on(list_, &ListPanel::back, this, [this] { showPlace(Place::of(installation_, place_.list)); });
    platform::on(list_->newButton(), &QPushButton::clicked, this, [this] { askForNewEntry(*this); });
    platform::on(list_->unpackButton(), &QPushButton::clicked, this, [this] { restoreRaces(*this); });
    platform::on(racePanel_, &RacePanel::jobChosen, this, [this](Job job) { begin(job); });
    platform::on(
        titlePanel_, &TitlePanel::refused, this, [this](const QString& problem, QWidget* box) { say(problem, box); });
    platform::on(titlePanel_, &TitlePanel::cancelled, this, [this] { endOfTitle(); });
}

void Inici::leave()
{
    if (right_->currentWidget() == titlePanel_)
        endOfTitle();
    else if (place_.isInSeries() && list_->isAncestorOf(focusWidget()))
        showPlace(Place::of(installation_, place_.list));
    else
        list_->takeFocus();
}

// ---- Lists

void Inici::showFirstList()
{
    beginWork();
    chooseTab(0);
}

void Inici::chooseTab(int tab)
{
    const auto list = List(tab);
    if (list == List::challengesPista) {
        place_.ofTrackChallenge = place_.list == List::pista;
        // Above another list the tab would say that new races go where they don't.
        if (!place_.ofTrackChallenge) {
            const QSignalBlocker quiet(tabs_);
            tabs_->setCurrentIndex(int(place_.list));
        }
        say(text::opcioNoEstaOperativaMoment);
        return;
    }
    showPlace(Place::of(installation_, list));
}

void Inici::showPlace(const Place& place)
{
    say({});
    closeRace();
    place_ = place;
    const QSignalBlocker quiet(tabs_);
    tabs_->setCurrentIndex(int(place.list));
    refreshList();
    commands().refresh();
    list_->takeFocus();
}

void Inici::followSeries(const QString& folder)
{
    place_.folder = folder;
    refreshList();
}

void Inici::refreshList()
{
    setStatus({place_.folder, text::programaInformatic2025 + "  ·  " + text::versio10}, 0);
    showEntries(entriesOf(place_));
}

void Inici::showEntries(std::vector<Entry> entries)
{
    looking_ = std::make_unique<platform::Errands>(); // what the one before has seen is older
    list_->show(place_, std::move(entries), race_ ? platform::nameOf(race_->folder()) : QString());
}

/// Another computer may have made, renamed or deleted races. While the folder is out of reach the list stays.
void Inici::lookForForeignEntries()
{
    if (!isVisible() || !looking_->isIdle())
        return;
    const auto look = [place = place_] {
        return platform::isFolder(place.folder) ? std::optional(entriesOf(place)) : std::nullopt;
    };
    const auto show = [this](const std::optional<std::vector<Entry>>& there) {
        if (!there || *there == list_->entries())
            return;
        showEntries(*there);
        if (hasRace())
            refreshRace(); // its number in the series may be another one
    };
    looking_->run(look, show, [](const QString&) {});
}

void Inici::askForTitle(TitleQuestion question)
{
    say({});
    for (QWidget* other : std::initializer_list<QWidget*>{menuBar(), tabs_, list_})
        other->setEnabled(false);
    right_->setCurrentWidget(titlePanel_);
    titlePanel_->ask(std::move(question));
}

void Inici::endOfTitle()
{
    say({});
    for (QWidget* other : std::initializer_list<QWidget*>{menuBar(), tabs_, list_})
        other->setEnabled(true);
    if (race_)
        showRace();
    else
        closeRace();
    list_->takeFocus();
}

// ---- The race in work

void Inici::choose(const QString& name)
{
    if (place_.ofSeries) {
        showPlace(place_.inside(name));
        return;
    }
    beginWork();
    QString disconnected;
    attempt([&] {
        std::shared_ptr<common::Race> chosen = chooseRace(installation_, place_, name);
        disconnected = disconnectChronometers();
        race_ = std::move(chosen);
        mayBeInterrupted_ = true;
        foreignFault_.clear();
        mayHaveChanged_ = false;
        refusals_.reset();
        platform::on(race_.get(), &common::Race::changed, this, [this](common::Changes what) {
            if (isVisible() && what & common::Change::settings)
                refreshRace();
        });
        showRace();
        racePanel_->takeFocus();
        printFolder_.clearUnlessOf(race_->folder());
        refreshRace(); // now it is the standings of its series that can be looked at
        announceRace(*race_);
        leaveInterruptedWindows();
        if (const QString fault = platform::faultOfFolder(race_->folder()); !fault.isEmpty())
            say(text::raceCannotBeStored.with(fault));
        else if (place_.isInSeries() && challenge::wasRecalculationInterrupted(race_->folderAround()))
            say(text::recalculationInterrupted);
    });
    if (!disconnected.isEmpty())
        say(disconnected + u'\n' + said());
}

void Inici::leaveInterruptedWindows()
{
    mayBeInterrupted_ = true;
    timetrial::giveInterruptedTimes(race_);
    timetrial::leaveInterruptedTrial(race_);
    mtb::leaveInterruptedConsole(*race_);
    riders::leaveInterruptedList(*race_);
    road::leaveInterruptedFinish(race_);
    mayBeInterrupted_ = false;
}

void Inici::showRace()
{
    refreshRace();
    right_->setCurrentWidget(racePanel_);
    refreshList();
}

/// Whoever types a title meanwhile goes on with it.
void Inici::refreshRace()
{
    racePanel_->show(*race_, state());
    showCaption();
    offerJobs();
}

void Inici::closeRace()
{
    const QString disconnected = disconnectChronometers();
    race_.reset();
    right_->setCurrentWidget(welcome_);
    showCaption();
    if (!disconnected.isEmpty())
        say(disconnected);
}

QString Inici::disconnectChronometers()
{
    auto* chronometers = race_ ? &capture::Chronometers::of(*race_) : nullptr;
    if (!chronometers || !chronometers->isOpen())
        return {};
    chronometers->close();
    return text::chronometerDropped;
}

RaceState Inici::state() const
{
    const QString folder = race_->folder();
    const int position = positionOf(platform::nameOf(folder), place_);
    return {race_->kind(), place_, position, printFolder_.isOf(folder),
        printFolder_.lastInStandings(race_->folderAround()) >= position,
        common::wasClassified(folder) && !mayHaveChanged_};
}

/// None while the race's folder is out of reach.
void Inici::offerJobs()
{
    racePanel_->setEnabled(foreignFault_.isEmpty());
    commands().refresh();
}

/// What fails each second is said once, where the operator is looking.
void Inici::lookForForeignChanges()
{
    if (!race_)
        return;
    QString fault;
    try {
        race_->lookForForeignChanges();
    } catch (const platform::Failure& failure) {
        fault = failure.message();
    }
    if (fault == foreignFault_)
        return;
    if (fault.isEmpty())
        inFront().takeBack(foreignFault_);
    else
        inFront().say(fault);
    foreignFault_ = fault;
    offerJobs();
    if (fault.isEmpty() && !jobWindow_) // the last one may have been left without its drive
        attempt([this] { leaveInterruptedWindows(); });
}

// ---- Its jobs

bool Inici::mayBegin(Job job) const
{
    return hasRace() && isOpen(rulesOf(job), state());
}

void Inici::begin(Job job)
{
    if (!isVisible()) // a second Enter that was typed before the first one's job was there
        return;
    say({});
    if (race_ && agreesTo(job))
        openJob({job});
}

platform::Window& Inici::inFront()
{
    return jobWindow_ ? static_cast<Window&>(*jobWindow_) : *this;
}

bool Inici::agreesTo(Job job)
{
    if (job_ == job) // it opens again after its race has been replaced
        return true;
    if (const QString reason = foreignFault_.isEmpty() ? refusal(job, state()) : foreignFault_; !reason.isEmpty()) {
        inFront().say(reason);
        return false;
    }
    return job != Job::lapTiming || !racedata::hasArrivalsOfFinish(race_->database())
        || platform::confirms(&inFront(), text::compteAsseguraTVolsUtilitzarOpcio, text::entradaDeDadesITemps);
}

bool Inici::openJob(const NextJob& next)
{
    if (next.job == Job::none)
        return false;
    // The last job may have been left while the disk was full. Whoever times goes on all the same.
    if (!attempt([this] { leaveInterruptedWindows(); }) && next.job == Job::classifications)
        return false;

    common::Handover handed = next.handed;
    handed.refusals = refusals_;
    common::JobWindow* window
        = windows_.at(next.job)(race_, {this, [this](const NextJob& after) { jobClosed(after); }}, this, handed);
    if (!window)
        return false;
    window->goOnOnlyIf([this](Job after) { return agreesTo(after); });
    job_ = next.job;
    if (job_ == Job::challengeSettings)
        seriesBefore_ = common::SeriesRules::read(race_->folderAround());
    showJob(window);
    QStringList problems;
    if (rulesOf(next.job).reports == JobRules::Reports::becomeOld
        && !platform::attempted(problems, [this] { markReportsOutdated(); }))
        tellInFront(problems.first());
    return true;
}

void Inici::showJob(common::JobWindow* window)
{
    jobWindow_ = window;
    openInPlace(window);
    // The program goes on while only the job's window is there.
    QGuiApplication::setQuitOnLastWindowClosed(false);
    // The desktop would choose another place for it when it comes back.
    windowHandle()->setPosition(windowHandle()->position());
    hide();
}

void Inici::openMaster(const racedata::MasterChoice& master)
{
    if (!isVisible())
        return;
    beginWork();
    say({});
    auto* list = [&] {
        const platform::Busy busy(this);
        return new riders::FormLlistatMaster(
            installation_, master, {this, [this](const NextJob&) { comeBack(); }}, this);
    }();
    showJob(list);
    list->askForCategories();
}

void Inici::markReportsOutdated()
{
    mayHaveChanged_ = true;
    printFolder_.markOutdated();
    printFolder_.markStandingsOutdated(race_->folderAround());
}

void Inici::jobClosed(const NextJob& next)
{
    if (next.handed.refusals)
        refusals_ = next.handed.refusals;
    // Its day may be another one now, and its folder with it.
    attempt([this] { announceRace(*race_); });
    if (mayHaveChanged_ || job_ == Job::classifications)
        attempt([this] { mayHaveChanged_ = results::hasChangedSinceClassified(*race_); });
    // Standings that were counted by other rules are none.
    if (job_ == Job::challengeSettings)
        attempt([this] {
            if (common::SeriesRules::read(race_->folderAround()) != seriesBefore_)
                printFolder_.markStandingsOutdated(race_->folderAround());
        });
    bool goesOn = false;
    platform::guarded(this, [&] { goesOn = openJob(next); });
    if (!goesOn)
        comeBack();
    if (!next.handed.told.isEmpty())
        tellInFront(next.handed.told);
}

/// What a window does as soon as it is shown comes first, and not under the box.
void Inici::tellInFront(const QString& told)
{
    QTimer::singleShot(0, this, [this, told] {
        platform::guarded(jobWindow_, [&] { jobWindow_ ? jobWindow_->tellFirst(told) : platform::tell(this, told); });
    });
}

void Inici::comeBack()
{
    // What the job's window said last is said here again.
    foreignFault_.clear();
    job_ = Job::none;
    mayBeInterrupted_ = true;
    show();
    QGuiApplication::setQuitOnLastWindowClosed(true);
    raise();
    activateWindow();
    if (race_)
        showRace();
}

}
