#include "shell/ui/main/inici.h"

#include "capture/chronometer/chronometers.h"
#include "common/office/print_folder.h"
#include "common/race/race_folder.h"
#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/grid.h"
#include "shell/race_creation.h"
#include "shell/race_folders.h"
#include "shell/texts.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/devices/cable.h"
#include "support/killed.h"
#include "support/office.h"
#include "timetrial/texts.h"

#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QTabBar>
#include <QTimer>
#include <QToolButton>

namespace shell {

using common::Job;
using common::NextJob;

namespace {

/// A job's window of which only its opening and closing matter.
template <Job job>
class SomeJob : public common::JobWindow {
public:
    SomeJob(std::shared_ptr<common::Race> race, platform::Reply<NextJob> closed, QWidget* opener,
        const common::Handover& handedToIt)
        : JobWindow(QString("Job%1").arg(int(job)), std::move(race), std::move(closed), opener)
        , handed(handedToIt)
    {
        // Some windows put the race in order before they show it.
        this->race().notify(common::Change::finishes);
    }
    using JobWindow::goOnWith;
    using JobWindow::race;
    const common::Handover handed;

protected:
    void refresh(common::Changes) override { }
};

const JobWindows windows = {
    {Job::challengeSettings, a<SomeJob<Job::challengeSettings>>},
    {Job::raceData, a<SomeJob<Job::raceData>>},
    {Job::registrations, a<SomeJob<Job::registrations>>},
    {Job::finishEntry, a<SomeJob<Job::finishEntry>>},
    {Job::classifications, a<SomeJob<Job::classifications>>},
    {Job::viewClassifications, a<SomeJob<Job::viewClassifications>>},
    {Job::lapTiming, a<SomeJob<Job::lapTiming>>},
};

template <Job job>
SomeJob<job>* openWindow()
{
    for (QWidget* window : QApplication::topLevelWidgets())
        if (auto* found = dynamic_cast<SomeJob<job>*>(window); found && found->isVisible())
            return found;
    return nullptr;
}

void settle()
{
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QCoreApplication::processEvents();
}

}

class IniciTest : public test::Office {
protected:
    void create(const Place& place, std::initializer_list<const char*> titles)
    {
        int day = 0;
        for (const char* const title : titles)
            createRace(installation(), place, title, QDate(2026, 5, ++day));
    }
    Place races() const { return Place::of(installation(), List::curses); }

    static void choose(Inici& window, int row)
    {
        auto& list = test::control<platform::Grid>(window, "Dir1");
        QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, list.visualRect(list.model()->index(row, 1)).center());
        settle();
    }
    static QString text(Inici& window, const char* label) { return test::control<QLabel>(window, label).text(); }
    static bool isOn(Inici& window, const char* button) { return test::find(window, button)->isEnabled(); }
};

TEST_F(IniciTest, JobsAndRaceMenusWaitForARace)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    EXPECT_FALSE(test::find(window, "menuCursa")->isEnabled());
    EXPECT_FALSE(test::find(window, "menuModificar")->isEnabled());
    test::press(Qt::Key_Return);
    EXPECT_EQ(text(window, "Label5"), "Trofeu");
    EXPECT_TRUE(test::find(window, "menuCursa")->isEnabled());
    EXPECT_TRUE(isOn(window, "CommandTria(0)"));
    EXPECT_FALSE(isOn(window, "CommandTria(4)"));

    test::control<QTabBar>(window, "TabStrip1").setCurrentIndex(1);
    EXPECT_FALSE(test::find(window, "menuCursa")->isEnabled());
    EXPECT_FALSE(test::find(window, "Label5")->isVisible());
}

TEST_F(IniciTest, TheTabInFrontIsThatOfTheListShown)
{
    Inici window(installation(), windows);
    test::show(window);
    auto& tabs = test::control<QTabBar>(window, "TabStrip1");
    QTest::mouseClick(&tabs, Qt::LeftButton, {}, tabs.tabRect(int(List::challengesPista)).center());
    EXPECT_FALSE(window.said().isEmpty());
    EXPECT_EQ(tabs.currentIndex(), int(List::curses));

    for (const List next : {List::challenges, List::pista, List::voltes}) {
        tabs.setFocus();
        test::press(Qt::Key_Right);
        EXPECT_EQ(tabs.currentIndex(), int(next));
    }
}

TEST_F(IniciTest, WhatAFinishEntryHasRefusedReachesTheNextOneOfTheSameRace)
{
    create(races(), {"Trofeu", "Copa"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    test::click(window, "CommandTria(2)");
    common::Refusals refusals;
    refusals.add(61, "El dorsal 61 no està inscrit.");
    openWindow<Job::finishEntry>()->goOnWith({Job::registrations, {.refusals = refusals}});
    settle();
    openWindow<Job::registrations>()->close();
    settle();
    test::click(window, "CommandTria(2)");
    auto* finish = openWindow<Job::finishEntry>();
    ASSERT_TRUE(finish);
    ASSERT_TRUE(finish->handed.refusals);
    EXPECT_EQ(finish->handed.refusals->dorsals(), std::vector({61}));

    finish->close();
    settle();
    choose(window, 1);
    test::click(window, "CommandTria(2)");
    EXPECT_FALSE(openWindow<Job::finishEntry>()->handed.refusals.has_value());
}

TEST_F(IniciTest, AWindowThatClosesOpensTheNextJobOrGivesTheMainWindowBack)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    test::click(window, "CommandTria(1)");
    auto* riders = openWindow<Job::registrations>();
    ASSERT_TRUE(riders);
    EXPECT_FALSE(window.isVisible());

    riders->goOnWith({Job::finishEntry});
    settle();
    auto* finish = openWindow<Job::finishEntry>();
    ASSERT_TRUE(finish);
    EXPECT_FALSE(openWindow<Job::registrations>());
    EXPECT_FALSE(window.isVisible());

    finish->race().changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "ESCUELAS"; });
    finish->close();
    settle();
    EXPECT_TRUE(window.isVisible());
    EXPECT_EQ(text(window, "Label2"), "ESCUELAS");
    EXPECT_FALSE(isOn(window, "CommandTria(5)"));
}

TEST_F(IniciTest, AWindowStaysWhereTheNextJobIsRefused)
{
    const Place tours = Place::of(installation(), List::voltes);
    createSeries(installation(), tours, "Volta");
    create(tours.inside("001 Volta"), {"Primera", "Segona"});
    Inici window(installation(), windows);
    test::show(window);
    test::control<QTabBar>(window, "TabStrip1").setCurrentIndex(int(List::voltes));
    test::press(Qt::Key_Return);
    choose(window, 1);
    test::click(window, "CommandTria(2)");
    auto* finish = openWindow<Job::finishEntry>();
    finish->goOnWith({Job::registrations});
    settle();
    ASSERT_EQ(openWindow<Job::finishEntry>(), finish);
    EXPECT_TRUE(finish->said().startsWith(text::entrarInscripcioShaAnarPrimeraEtapa)) << finish->said().toStdString();

    finish->race().store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("INSERT INTO master (dorsal,retirat) VALUES (1,'')");
    });
    test::Clerk clerk;
    clerk.answers(text::compteAsseguraTVolsUtilitzarOpcio, platform::Answer::cancel);
    finish->goOnWith({Job::lapTiming});
    settle();
    ASSERT_EQ(openWindow<Job::finishEntry>(), finish);
    finish->goOnWith({Job::classifications});
    settle();
    EXPECT_FALSE(openWindow<Job::finishEntry>());
    EXPECT_TRUE(openWindow<Job::classifications>());
}

TEST_F(IniciTest, ASecondEnterOpensNoSecondWindowOfTheJob)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    QWidget* button = test::find(window, "CommandTria(1)");
    test::click(window, "CommandTria(1)");
    auto* riders = openWindow<Job::registrations>();
    QTest::keyClick(button, Qt::Key_Space); // it was on its way to the window that has gone
    riders->close();
    settle();
    EXPECT_FALSE(openWindow<Job::registrations>());
}

TEST_F(IniciTest, ReportsCanBeSeenUntilTheRaceIsWorkedOn)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    const auto doAndClose = [&](const char* button, auto find) {
        test::click(window, button);
        find()->close();
        settle();
    };
    const auto classify = [&] {
        doAndClose("CommandTria(3)", [&] {
            auto* classifying = openWindow<Job::classifications>();
            common::PrintFolder(installation()).markAsOf(classifying->race().folder());
            return classifying;
        });
    };
    classify();
    EXPECT_TRUE(isOn(window, "CommandTria(4)"));
    doAndClose("CommandTria(4)", openWindow<Job::viewClassifications>);
    EXPECT_TRUE(isOn(window, "CommandTria(4)"));

    doAndClose("CommandTria(5)", [] {
        auto* timing = openWindow<Job::lapTiming>();
        platform::Transaction finish(timing->race().database());
        finish.run("INSERT INTO master (dorsal,retirat) VALUES (1,'')");
        finish.commit();
        return timing;
    });
    EXPECT_FALSE(isOn(window, "CommandTria(4)"));
    test::Clerk clerk;
    clerk.answers(text::compteAsseguraTVolsUtilitzarOpcio, platform::Answer::cancel);
    test::click(window, "CommandTria(5)");
    EXPECT_FALSE(openWindow<Job::lapTiming>());
    EXPECT_TRUE(window.isVisible());

    classify();
    doAndClose("CommandTria(2)", openWindow<Job::finishEntry>);
    EXPECT_FALSE(isOn(window, "CommandTria(4)"));
}

TEST_F(IniciTest, ANewRaceIsMadeWithKeysAndItsDataAsked)
{
    Inici window(installation(), windows);
    test::show(window);
    test::click(window, "Command2");
    test::type(window, "Text7", "a/b\n\n");
    EXPECT_FALSE(window.said().isEmpty());
    EXPECT_EQ(test::control<QLineEdit>(window, "Text7").text(), "a/b");
    EXPECT_EQ(platform::folderNames(races().folder), QStringList());

    test::type(window, "Text7", "Gran Premi de les Comarques de l'Interior i la Costa, Memorial Rocamora\n\n");
    auto* data = openWindow<Job::raceData>();
    ASSERT_TRUE(data);
    const QString title = data->race().record().titolCursa;
    EXPECT_EQ(title.size(), 66);
    EXPECT_EQ(platform::nameOf(data->race().folder()), QDate::currentDate().toString("yy-MM-dd ") + title)
        << "no title is longer than the race can be called";
    data->close();
    settle();
    EXPECT_EQ(text(window, "Label5"), title);
}

TEST_F(IniciTest, NextYearsRaceGetsTheYearThatIsTyped)
{
    Inici window(installation(), windows);
    test::show(window);
    test::click(window, "Command2");
    test::type(window, "Text7", "Gran Premi");
    test::control<QToolButton>(window, "qt_calendar_yearbutton").click();
    const QDate nextYear = QDate::currentDate().addYears(1);
    test::type(window, "qt_calendar_yearedit", nextYear.toString("yyyy") + u'\n');
    EXPECT_EQ(text(window, "Label35"), nextYear.toString("dd/MM/yyyy"));
    test::press(Qt::Key_Return); // from the calendar to the button
    test::press(Qt::Key_Return);
    ASSERT_TRUE(openWindow<Job::raceData>());
    EXPECT_TRUE(openWindow<Job::raceData>()->race().folder().contains(nextYear.toString("yy-MM-dd")));
}

TEST_F(IniciTest, AChallengeHoldsItsRaces)
{
    const Place challenges = Place::of(installation(), List::challenges);
    createSeries(installation(), challenges, "Copa");
    create(challenges.inside("001 Copa"), {"Primera", "Segona"});
    Inici window(installation(), windows);
    test::show(window);
    test::control<QTabBar>(window, "TabStrip1").setCurrentIndex(1);

    auto& list = test::control<platform::Grid>(window, "Dir1");
    const QPoint first = list.visualRect(list.model()->index(0, 1)).center();
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, first);
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, first);
    QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, first);
    ASSERT_EQ(list.model()->rowCount(), 2);
    EXPECT_FALSE(test::find(window, "Label5")->isVisible()) << "a double click chose a race that had just appeared";

    choose(window, 1);
    EXPECT_EQ(text(window, "Label5"), "Segona");
    EXPECT_EQ(text(window, "Label39"), "2");
    EXPECT_TRUE(test::find(window, "CommandTria(8)")->isVisible());
    const int height = window.height();
    window.say(QString("El dorsal 7 és repetit. ").repeated(30));
    QCoreApplication::processEvents();
    EXPECT_EQ(window.height(), height) << "a small screen has no room for more";

    test::Clerk clerk;
    clerk.answers(text::aquestaOpcioBorraraLaCursaSeleccionada, platform::Answer::ok);
    test::command(window, "modif(1)");
    EXPECT_EQ(list.model()->rowCount(), 1);
    test::command(window, "Command7");
    test::type(window, "Text7", "Copa d'Or\n\n");
    EXPECT_EQ(platform::folderNames(challenges.folder), QStringList("001 Copa d´Or"));
    clerk.answers(text::estaOpcioBorraraLaChallengeSeleccionada, platform::Answer::cancel);
    test::command(window, "Command6(13)");
    EXPECT_EQ(platform::folderNames(challenges.folder).size(), 1);
}

TEST_F(IniciTest, WhoeverDeletesOrRenamesARaceIsToldThatAnotherComputerHasItOpen)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    const auto there = chooseRace(installation(), races(), "26-05-01 Trofeu");
    test::Clerk clerk;
    clerk.answers(text::deletesWhatIsOpenElsewhere, platform::Answer::cancel);
    test::command(window, "modif(1)");
    EXPECT_TRUE(platform::exists(there->folder()));
    test::command(window, "modif(2)");
    test::type(window, "Text7", "Trofeu\n\n"); // it stays where it is
    clerk.answers(text::movesWhatIsOpenElsewhere, platform::Answer::ok);
    test::command(window, "modif(2)");
    test::type(window, "Text7", "Copa\n\n");
    EXPECT_FALSE(platform::exists(there->folder()));
}

TEST_F(IniciTest, WhoeverDeletesASeriesIsToldThatAnotherOneIsOpenElsewhereAndGetsItsNumber)
{
    const Place challenges = Place::of(installation(), List::challenges);
    for (const char* const name : {"Copa", "Lliga"})
        createSeries(installation(), challenges, name);
    create(challenges.inside("002 Lliga"), {"Primera"});
    const auto there = chooseRace(installation(), challenges.inside("002 Lliga"), "26-05-01 Primera");
    Inici window(installation(), windows);
    test::show(window);
    test::control<QTabBar>(window, "TabStrip1").setCurrentIndex(1);
    choose(window, 0);
    test::Clerk clerk;
    clerk.answers(text::renumbersWhatIsOpenElsewhere, platform::Answer::cancel);
    test::command(window, "Command6(13)");
    EXPECT_EQ(platform::folderNames(challenges.folder), QStringList({"001 Copa", "002 Lliga"}));
}

TEST_F(IniciTest, WhatAnotherComputerStoresIsShown)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    common::Race elsewhere(installation(), platform::joined(races().folder, "26-05-01 Trofeu"));
    elsewhere.changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "JUNIORS"; });
    test::waitUntil([&] { return text(window, "Label2") == "JUNIORS"; });
}

TEST_F(IniciTest, RacesThatAnotherComputerMakesAreListedAndLeaveTheOperatorWhereHeIs)
{
    const Place tours = Place::of(installation(), List::voltes);
    createSeries(installation(), tours, "Volta");
    const Place tour = tours.inside("001 Volta");
    create(tour, {"Primera", "Segona"});
    Inici window(installation(), windows);
    test::show(window);
    test::control<QTabBar>(window, "TabStrip1").setCurrentIndex(int(List::voltes));
    test::press(Qt::Key_Return);
    test::press(Qt::Key_Down);

    createRace(installation(), tour, "Pròleg", QDate(2026, 4, 2));
    test::waitUntil([&] { return test::control<platform::Grid>(window, "Dir1").model()->rowCount() == 3; });
    test::press(Qt::Key_Return);
    EXPECT_EQ(text(window, "Label5"), "Segona");

    const QWidget* const focus = window.focusWidget();
    createRace(installation(), tour, "Presentació", QDate(2026, 4, 1));
    test::waitUntil([&] { return text(window, "Label39") == "4"; });
    EXPECT_EQ(window.focusWidget(), focus);
}

TEST_F(IniciTest, ARaceOfTheSameDayThatWouldStandInFrontIsAskedFor)
{
    const Place tours = Place::of(installation(), List::voltes);
    createSeries(installation(), tours, "Volta");
    const Place tour = tours.inside("001 Volta");
    createRace(installation(), tour, "Sector ruta", QDate::currentDate());
    Inici window(installation(), windows);
    test::show(window);
    test::control<QTabBar>(window, "TabStrip1").setCurrentIndex(int(List::voltes));
    test::press(Qt::Key_Return);
    test::click(window, "Command2");
    test::Clerk clerk;
    clerk.answers(text::racesOfADayGoByTitle, platform::Answer::cancel);
    test::typeOn("CRI tarda\n\n");
    EXPECT_EQ(common::raceFolderNames(tour.folder).size(), 1);
    test::type(window, "Text7", "Tarda CRI\n\n");
    EXPECT_EQ(common::raceFolderNames(tour.folder).size(), 2);
}

TEST_F(IniciTest, ATitleThatWouldChangeTheOrderOfTheDayIsAskedFor)
{
    const Place tours = Place::of(installation(), List::voltes);
    createSeries(installation(), tours, "Volta");
    const Place tour = tours.inside("001 Volta");
    for (const char* const title : {"1 CRI", "2 Ruta"})
        createRace(installation(), tour, title, QDate(2026, 5, 1));
    Inici window(installation(), windows);
    test::show(window);
    test::control<QTabBar>(window, "TabStrip1").setCurrentIndex(int(List::voltes));
    test::press(Qt::Key_Return);
    test::press(Qt::Key_Return);
    test::command(window, "modif(2)");
    test::Clerk clerk;
    clerk.answers(text::titleChangesOrder, platform::Answer::cancel);
    test::typeOn("CRI\n\n");
    EXPECT_EQ(common::raceFolderNames(tour.folder), QStringList({"26-05-01 1 CRI", "26-05-01 2 Ruta"}));
    test::type(window, "Text7", "1 Contrarellotge\n\n");
    EXPECT_EQ(common::raceFolderNames(tour.folder), QStringList({"26-05-01 1 Contrarellotge", "26-05-01 2 Ruta"}));
}

TEST_F(IniciTest, WhatAnotherComputerStoresDoesNotInterruptWhoTypesATitle)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    test::command(window, "modif(2)");
    common::Race elsewhere(installation(), platform::joined(races().folder, "26-05-01 Trofeu"));
    elsewhere.changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "JUNIORS"; });
    test::waitUntil([&] { return text(window, "Label2") == "JUNIORS"; });
    test::typeOn("Copa\n\n");
    EXPECT_EQ(text(window, "Label5"), "Copa");
}

TEST_F(IniciTest, ASchoolsEventIsDescribedByItsFirstRace)
{
    create(races(), {"Escoles"});
    common::Race event(installation(), platform::joined(races().folder, "26-05-01 Escoles"));
    event.changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        record.grup(1).titol = record.modalitat = installation().word(common::RaceType::gynkama);
        record.grup(1).km = 0.5;
    });
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    EXPECT_EQ(text(window, "Label9"), installation().word(common::RaceType::gynkama));
    EXPECT_TRUE(text(window, "distance").startsWith("0,5 "));

    const auto picture = [&] { return test::control<QLabel>(window, "Picture1").pixmap().toImage(); };
    const QImage before = picture();
    EXPECT_FALSE(before.isNull());
    event.changeRecord([&](common::RegistreCursa& record) { // another one is shown in the rider list
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
        record.titolCursa = "Jocs";
    });
    test::waitUntil([&] { return text(window, "Label5") == "Jocs"; });
    EXPECT_EQ(picture(), before);
}

TEST_F(IniciTest, WhoChoosesARaceAfterAPowerCutLeavesTheWindowsThatWereOpen)
{
    create(races(), {"Trofeu"});
    const common::Race race(installation(), platform::joined(races().folder, "26-05-01 Trofeu"));
    test::killedWithOpen(race, Job::lapTiming);
    test::killedWithOpen(race, Job::timeTrialTiming);
    test::killedWithOpen(race, Job::finishEntry);
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    EXPECT_EQ(window.said(), "");
    EXPECT_EQ(platform::fileNames(race.folder(), "inacabat*-journal"), QStringList());
}

TEST_F(IniciTest, WhatTheLastJobCouldNotStoreIsMadeUpForBeforeTheNextOneOpens)
{
    create(races(), {"Trofeu"});
    const common::Race race(installation(), platform::joined(races().folder, "26-05-01 Trofeu"));
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    test::killedWithOpen(race, Job::timeTrialTiming);
    test::click(window, "CommandTria(0)");
    EXPECT_EQ(platform::fileNames(race.folder(), "inacabat*-journal"), QStringList());
}

TEST_F(IniciTest, WhatAJobCouldNotStoreOnAFullDiskIsToldAndGoesInByItselfOnceThereIsRoom)
{
    create(races(), {"Trofeu"});
    const common::Race race(installation(), platform::joined(races().folder, "26-05-01 Trofeu"));
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    test::click(window, "CommandTria(0)");
    {
        const test::FullDisk full(0);
        common::UnfinishedWork(race, Job::finishEntry).keep();
        openWindow<Job::raceData>()->close();
        settle();
        test::waitUntil([&] { return !window.said().isEmpty(); });
    }
    test::waitUntil([&] { return window.said().isEmpty(); });
    EXPECT_EQ(platform::fileNames(race.folder(), "inacabat*-journal"), QStringList());
}

TEST_F(IniciTest, WhatARaceLacksThatIsChosenOnAFullDiskGoesInByItselfOnceThereIsRoom)
{
    create(races(), {"Trofeu"});
    const common::Race race(installation(), platform::joined(races().folder, "26-05-01 Trofeu"));
    Inici window(installation(), windows);
    test::show(window);
    {
        const test::FullDisk full(0);
        common::UnfinishedWork(race, Job::finishEntry).keep();
        choose(window, 0);
    }
    test::waitUntil([&] { return platform::fileNames(race.folder(), "inacabat*-journal").isEmpty(); });
}

TEST_F(IniciTest, WhoLeavesARaceIsToldThatItsChronometerIsDisconnected)
{
    create(races(), {"Contrarellotge", "Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    const test::Cable timy;
    const std::pair<const char*, std::function<void()>> ways[] = {{"another race", [&] { choose(window, 1); }},
        {"another list", [&] { test::control<QTabBar>(window, "TabStrip1").setCurrentIndex(int(List::voltes)); }}};
    for (const auto& [way, leave] : ways) {
        SCOPED_TRACE(way);
        choose(window, 0);
        EXPECT_EQ(window.said(), "");
        test::click(window, "CommandTria(0)");
        auto* job = openWindow<Job::raceData>();
        capture::Chronometers::of(job->race()).open({.timyOnUsb = false, .timyPort = 3});
        job->close();
        settle();
        EXPECT_EQ(window.said(), "");
        leave();
        EXPECT_EQ(window.said(), text::chronometerDropped);
    }
}

TEST_F(IniciTest, ARaceThatCannotBeReadIsNotChosen)
{
    create(races(), {"Bona", "Tallada"});
    platform::writeBytes(platform::joined(races().folder, "26-05-02 Tallada\\volta.dat"), "curt");
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    choose(window, 1);
    EXPECT_TRUE(window.said().contains("volta.dat"));
    EXPECT_EQ(text(window, "Label5"), "Bona");
}

TEST_F(IniciTest, ARaceThatIsGoneIsSaidOnce)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    const QString record = platform::joined(races().folder, "26-05-01 Trofeu\\volta.dat");
    const QByteArray bytes = *platform::readBytes(record);
    test::killedWithOpen(common::Race(installation(), platform::folderOf(record)), Job::finishEntry);
    platform::removeFile(record);
    test::waitUntil([&] { return !window.said().isEmpty(); });
    EXPECT_FALSE(isOn(window, "CommandTria(0)"));
    platform::writeBytes(record, bytes);
    test::waitUntil([&] { return window.said().isEmpty(); });
    EXPECT_EQ(platform::fileNames(platform::folderOf(record), "inacabat*-journal"), QStringList())
        << "what could not be stored meanwhile";

    // What a job's window has said is said again to who comes back from it.
    test::click(window, "CommandTria(0)");
    auto* job = openWindow<Job::raceData>();
    platform::removeFile(record);
    test::waitUntil([&] { return !job->said().isEmpty(); });
    job->goOnWith({Job::finishEntry});
    EXPECT_TRUE(job->isVisible()) << "the next job could not read the race either";
    job->close();
    settle();
    test::waitUntil([&] { return !window.said().isEmpty(); });
}

TEST_F(IniciTest, WhoComesBackWhileTheDriveIsAwayReadsThatForAsLongAsItIs)
{
    create(races(), {"Trofeu"});
    Inici window(installation(), windows);
    test::show(window);
    choose(window, 0);
    test::click(window, "CommandTria(0)");
    const QString drive = QDir(platform::realPath("C:\\")).path();
    test::unplugDriveOf(platform::joined(races().folder, "26-05-01 Trofeu\\cursa.mdb"));
    QDir().rename(drive, drive + " away");
    openWindow<Job::raceData>()->close();
    settle();

    // What the job may not have stored is tried before anything else is.
    int tries = 0;
    for (QTimer* timer : window.findChildren<QTimer*>(Qt::FindDirectChildrenOnly))
        if (timer->interval() == 3000) {
            timer->setInterval(10);
            QObject::connect(timer, &QTimer::timeout, &window, [&] { ++tries; });
        }
    test::waitUntil([&] { return !isOn(window, "CommandTria(0)"); });
    const int before = tries;
    test::waitUntil([&] { return tries > before + 1; });
    EXPECT_NE(window.said(), "");
    QDir().rename(drive + " away", drive);
}

}
