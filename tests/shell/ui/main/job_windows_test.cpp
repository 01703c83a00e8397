#include "shell/ui/main/job_windows.h"

#include "mtb/lap_fixture.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/grid.h"
#include "results/run/classification_run.h"
#include "road/texts.h"
#include "screens/ui/live_publisher.h"
#include "shell/example_race.h"
#include "shell/jobs.h"
#include "shell/race_lists.h"
#include "shell/texts.h"
#include "shell/ui/main/inici.h"
#include "support/desk/busy_official.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/killed.h"
#include "support/office.h"
#include "support/series/season.h"
#include "timetrial/trial_fixture.h"
#include "track/meeting_fixture.h"

#include <QLineEdit>

namespace shell {

class JobWindowsTest : public test::Office {
protected:
    void TearDown() override { platform::setLanguage(platform::Language::catalan); }
};

TEST_F(JobWindowsTest, OpenOnTheExampleRaceAndFitASmallScreen)
{
    const test::Clerk nobodyAsks;
    for (const auto language : {platform::Language::catalan, platform::Language::spanish})
        for (const auto& [job, make] : jobWindows()) {
            // The example race belongs to no series, and has no events of the track. The ranking is exported without
            // a window.
            if (job == common::Job::rankingExport || rulesOf(job).isOfSeries()
                || rulesOf(job).races == JobRules::Races::onTrack)
                continue;
            SCOPED_TRACE(int(job));
            platform::setLanguage(language);
            const QString folder = Place::of(installation(), List::curses).folder;
            // Each finds the race as a newcomer does.
            for (const QString& before : platform::folderNames(folder))
                platform::removeFolder(platform::joined(folder, before));
            addExampleRace(installation());
            const QString race = platform::joined(folder, platform::folderNames(folder).value(0));
            const std::unique_ptr<common::JobWindow> window(
                make(std::make_shared<common::Race>(installation(), race), {}, nullptr, {}));
            test::show(*window);
            EXPECT_LE(window->minimumSizeHint().width(), 1366);
            EXPECT_LE(window->minimumSizeHint().height(), 740);
            if (job != common::Job::timeTrialTiming) // which says how the start order is made
                EXPECT_TRUE(window->said().isEmpty()) << window->said().toStdString();
            window->close();
            EXPECT_FALSE(window->isVisible());
        }
}

TEST_F(JobWindowsTest, WhoeverTypesOnWhileTheRiderListTellsSomethingAtItsEndLosesNobodyAtTheFinish)
{
    const auto race = this->race(5);
    race->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=4 WHERE dorsal=5"); });
    Inici office(installation(), jobWindows());
    test::show(office);
    test::press(Qt::Key_Return);
    test::click(office, "CommandTria(1)");
    QWidget& list = test::opened("formLlistatMaster");
    const test::BusyOfficial official({[] { test::typeOn("2\n030000\n3"); }});
    test::click(list, "Command2(1)");
    QWidget& finish = test::opened("FormEntrada");
    test::waitUntil([&] { return !official.asked().isEmpty() && finish.isActiveWindow(); });
    EXPECT_EQ(official.asked().size(), 1);
    EXPECT_EQ(race->database().number("SELECT count(*) FROM master WHERE dorsal=2 AND temps='03:00:00'"), 1);
    EXPECT_EQ(test::control<QLineEdit>(finish, "Text1(0)").text(), "3");
}

TEST_F(JobWindowsTest, WhatTheRiderListHasToTellIsAlsoToldWhenTheNextJobIsNotBegun)
{
    race(5)->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET dorsal=4,retirat='',arribada=1,temps='03:00:00' WHERE dorsal=5");
    });
    JobWindows windows = jobWindows();
    windows[common::Job::finishEntry] = [](auto, auto, QWidget*, const auto&) -> common::JobWindow* { return nullptr; };
    Inici office(installation(), windows);
    test::show(office);
    test::press(Qt::Key_Return);
    test::click(office, "CommandTria(1)");
    QWidget& list = test::opened("formLlistatMaster");
    test::Clerk clerk;
    clerk.reads("(4)");
    test::click(list, "Command2(1)");
    test::opened("Inici");
    QCoreApplication::processEvents();
}

TEST_F(JobWindowsTest, TheLivePageOfTheTimingWindowFollowsWhatIsCorrectedAtTheFinish)
{
    const struct {
        common::RaceType type;
        const char* page;
    } cases[] = {
        {common::RaceType::linea, "ClasificacioWEB.htm"},
        {common::RaceType::contrarrellotgeIndividual, "GeneralWEB.htm"},
    };
    const test::Desktop desktop;
    for (const auto& [type, name] : cases) {
        SCOPED_TRACE(name);
        const std::shared_ptr<common::Race> race = this->race(3, name);
        race->changeRecord([&](common::RegistreCursa& record) { record.modalitat = installation().word(type); });
        const auto store = [&](const QString& results) {
            race->store(common::Change::finishes,
                [&](platform::Transaction& transaction) { transaction.run("UPDATE master SET " + results); });
        };
        store("retirat='',arribada=dorsal,orden=dorsal,temps='00:20:0'||dorsal");
        const std::unique_ptr<common::JobWindow> finish(
            jobWindows().at(common::Job::finishEntry)(race, {}, nullptr, {}));
        test::show(*finish);
        const QString page = platform::joined(installation().folders().impresio, name);
        const auto bibs = [&] {
            QStringList bibs;
            static const QRegularExpression bib("size='6'>.*<b>(\\d+)</b>");
            for (const QString& line : platform::linesIn(page))
                if (const auto found = bib.match(line); found.hasMatch())
                    bibs.append(found.captured(1));
            return bibs.join(u' ');
        };
        screens::LivePublisher(*finish, *race, [] { return [] { return printing::LivePage(); }; }).turnOn();
        store("penalTemps='00:01:30' WHERE dorsal=1");
        test::waitUntil([&] { return bibs() == "2 3 1"; });
        EXPECT_EQ(bibs(), "2 3 1");
        QStringList paper;
        const auto classified = results::ferClassificacioCursa(*race);
        for (const racedata::Rider& rider : classified.front().riders)
            paper.append(QString::number(rider.dorsal));
        EXPECT_EQ(paper.join(u' '), "2 3 1");
    }
}

using TimeTrialJobs = timetrial::TrialFixture;

TEST_F(TimeTrialJobs, WhoeverIsTypedUnderWhatAFullDiskHasRefusedAtTheOpeningGetsHisTime)
{
    makeRace(3);
    begin();
    Inici office(installation(), jobWindows());
    test::show(office);
    test::press(Qt::Key_Return);
    test::click(office, "CommandTria(6)");
    QWidget& before = test::opened("FormRavod");
    test::click(before, "Command8");
    test::click(before, "Command5");
    test::opened("Inici");

    const test::BusyOfficial official({[] { test::typeOn("2\n"); }});
    {
        const test::FullDisk full(0);
        test::click(office, "CommandTria(6)");
        QWidget& timing = test::opened("FormRavod");
        test::waitUntil([&] { return !official.asked().isEmpty() && timing.isActiveWindow(); });
    }
    test::waitUntil([this] { return !storedOf(2, "tempsArribada").isEmpty(); });
}

using TrackMeetingJobs = test::OnTheTrack;

TEST_F(TrackMeetingJobs, TheClassificationNamesTheEventsThatAreNotOver)
{
    hold({"Scratch_1", "Eliminacion_1"}, 3);
    finish("Scratch_1", {1, 2, 3});
    finish("Eliminacion_1", {3, 2, 1});
    run("UPDATE Eliminacion_1 SET retirat='A',arribada=0 WHERE dorsal=1");
    const std::unique_ptr<common::JobWindow> window(
        jobWindows().at(common::Job::classifications)(race_, {}, nullptr, {}));
    test::show(*window);
    test::waitUntil([&] { return !window->said().isEmpty(); });
    EXPECT_TRUE(window->said().startsWith("Eliminacion_1: ")) << window->said().toStdString();
}

using LapRaceJobs = mtb::TimedLapEvent;

TEST_F(LapRaceJobs, TheClassificationFollowsARiderWhoHasChangedCategorySinceTheTiming)
{
    start(3, twoGroups());
    ride("1@10:00 2@10:05 3@13:00 | 1@20:00 2@20:05 3@23:00 | 1@30:00 2@30:05");
    leaveConsole();
    run("UPDATE master SET categoria='SUB21' WHERE dorsal=2");
    const std::unique_ptr<common::JobWindow> window(
        jobWindows().at(common::Job::classifications)(event_, {}, nullptr, {}));
    test::show(*window);
    test::waitUntil([this] { return stored(2).clasificacio == 1; });
    EXPECT_EQ(stored(2).tempsTotal, "00:18:05");
    EXPECT_EQ(window->said(), "");
}

TEST_F(LapRaceJobs, WhoeverIsTakenOutOfTheWithdrawnAtTheFinishHasTheResultOfHisLapsAtOnce)
{
    start(6, twoGroups());
    ride("1@10:00 2@10:05 3@13:00 | 1@20:00 2@20:05 3@23:00 | 1@30:00 2@30:05");
    run("UPDATE master SET retirat='R' WHERE dorsal=2"); // in the console
    leaveConsole();
    run("UPDATE master SET temps='00:29:00' WHERE dorsal=1"); // at the finish
    const std::unique_ptr<common::JobWindow> window(jobWindows().at(common::Job::finishEntry)(event_, {}, nullptr, {}));
    test::show(*window);
    test::Clerk clerk;
    const auto remove = [&](int row, const platform::Text& question) {
        auto& list = test::control<platform::Grid>(*window, "DataGrid1");
        list.setFocus();
        list.goTo(row);
        clerk.answers(question, platform::Answer::ok);
        test::press(Qt::Key_Delete);
    };
    remove(0, text::seraBorratDeArribada);
    EXPECT_EQ(window->said(), QString(text::lapsCountNoMore.with(1, text::shortWithdrawn)));
    test::click(*window, "Toolbar1(10)");
    test::typeOn("1\n");
    for (const int dorsal : {2, 1}) {
        remove(dorsal - 1, text::seraBorratDelsRetirats);
        EXPECT_EQ(window->said(), QString(text::hasHisTimesAgain.with(dorsal)));
    }
    EXPECT_EQ(stored(1).temps, "00:30:00");
    EXPECT_EQ(stored(2).temps, "00:30:05");
}

TEST_F(LapRaceJobs, TheStandingsCountThePlacesOfARaceWhoseConsoleWasOpenInAPowerCut)
{
    const test::Season cup(installation(), test::Season::Kind::points);
    prepare(6, twoGroups());
    const QString folder = platform::joined(cup.folder(), platform::nameOf(event_->folder()));
    platform::move(event_->folder(), folder);
    event_ = std::make_shared<common::Race>(installation(), folder);
    open();
    race_->startClock();
    ride("3@10:00 1@10:10 2@10:20 | 3@20:00 1@20:10 2@20:20 | 1@30:10 2@30:20");
    leaveConsole();
    results::ferClassificacioCursa(*event_);
    const auto classified = ridersOf(*event_);

    test::killedWithOpen(*event_, common::Job::lapTiming);
    classification_->faClasificacio();
    EXPECT_NE(ridersOf(*event_), classified) << "the console ranks both groups together";
    const std::unique_ptr<common::JobWindow> window(
        jobWindows().at(common::Job::addToStandings)(event_, {}, nullptr, {}));
    EXPECT_EQ(ridersOf(*event_), classified);
}

}
