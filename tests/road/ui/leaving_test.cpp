#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "road/leaving.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"
#include "road/ui/finish_window.h"
#include "support/desk/clerk.h"
#include "support/killed.h"
#include "support/series/season.h"

namespace road {

class LeavingTheFinish : public FinishWindow { };

TEST_F(LeavingTheFinish, LeavingNamesTheNextJobAndKeepsACopy)
{
    const std::pair<const char*, common::Job> exits[]
        = {{"Command2(3)", common::Job::classifications}, {"Command2(4)", common::Job::none}};
    for (const auto& [button, job] : exits) {
        open(5);
        keys("4\n032726\n");
        leaveWith(button);
        EXPECT_EQ(next_.job, job);
        EXPECT_EQ(race_->database().number("SELECT count(*) FROM copiaSegAutomaticaMaster WHERE arribada=1"), 1);
    }

    open(5);
    keys("77\n4\n032726\n");
    leaveWith("Command2(2)");
    EXPECT_EQ(next_.handed.dorsal, 77) << "a latecomer to register";
}

TEST_F(LeavingTheFinish, WhatWasRefusedIsStillNamedBehindTheRegistrations)
{
    open(5);
    keys("77\n031017\n88\n031020\n4\n032726\n");
    leaveWith("Command2(2)");
    sql("UPDATE master SET dorsal=77 WHERE dorsal=5");

    openWindow(next_.handed);
    const QString said = window_->said();
    EXPECT_TRUE(said.contains("031017") && said.contains("031020")) << said.toStdString();
    EXPECT_TRUE(said.contains(aboutBib(88, text::noEstaInscrit).chopped(1))) << said.toStdString();
    EXPECT_FALSE(said.contains(aboutBib(77, text::noEstaInscrit).chopped(1))) << "he is registered now";
    keys("77\n032730\n");
    EXPECT_FALSE(window_->said().contains("77")) << window_->said().toStdString();
}

TEST_F(LeavingTheFinish, WhoWasRefusedForHisCategoryIsStillToBeEnteredOnceHeIsMovedHere)
{
    openEvent(9);
    sql("UPDATE master SET categoria='SUB21' WHERE dorsal=3");
    test::click(*window_, "Command5(1)");
    keys("2\n3\n");
    EXPECT_TRUE(window_->said().startsWith(text::bibRidesInOtherRace.with(2, 2)));
    EXPECT_TRUE(window_->said().contains(text::riderIsNotAdmitted.with("El dorsal 3", "SUB21")));
    leaveWith("Command2(2)");
    sql("UPDATE master SET categoria='ELITE' WHERE dorsal IN (2,3)");

    openWindow(next_.handed);
    for (const int dorsal : {2, 3})
        EXPECT_TRUE(window_->said().contains(text::stillToBeEntered.with(dorsal))) << window_->said().toStdString();
}

TEST_F(LeavingTheFinish, WhoeverWaitsForHisTimeOrForEnterIsNamedBeforeHisRaceOrTheWindowIsLeft)
{
    const QString named = text::finishNotEntered.with(7);
    for (const char* last : {"7\n", "7"}) {
        SCOPED_TRACE(last);
        openEvent(9);
        test::click(*window_, "Command5(1)");
        keys("1\n032726\n");
        keys(last);
        test::click(*window_, "Command5(2)");
        EXPECT_TRUE(window_->said().contains(named)) << window_->said().toStdString();

        open(9);
        keys("4\n032726\n");
        keys(last);
        window_->close();
        EXPECT_TRUE(window_->isVisible());
        EXPECT_TRUE(window_->said().contains(named)) << window_->said().toStdString();
        EXPECT_EQ(focus(), "Text1(0)");
        window_->close();
        EXPECT_FALSE(window_->isVisible());
    }
}

TEST_F(LeavingTheFinish, WhoeverIsTiedButHasAnotherBonusIsNamedOnceUntilTheyAreEqual)
{
    test::Season tour(installation(), test::Season::Kind::stages);
    tour.set([](common::RegistreChallenge& series) { series.bonifArribada = "1006"; });
    const auto notYet = [](int bib) { return test::unplaced(bib, racedata::Status::notArrived); };
    tour.addRace({notYet(1), notYet(2), notYet(3), notYet(4)});
    race_ = tour.race(1);
    const auto expectLeft = [this](const QString& named) {
        window_->close();
        EXPECT_EQ(window_->isVisible(), !named.isEmpty()) << window_->said().toStdString();
        EXPECT_TRUE(window_->said().contains(named)) << window_->said().toStdString();
    };
    const auto giveBonus = [this](const char* seconds) {
        test::click(*window_, "Toolbar1(11)");
        clickArrival(1);
        keys(seconds);
        test::click(*window_, "Toolbar1(11)");
    };

    openWindow();
    keys("2\n010010\n3\n010010\n4\n010012\n");
    expectLeft({}); // a bunch with one time
    openWindow();
    clickArrival(0);
    test::click(*window_, "Toolbar1(9)");
    clickArrival(1);
    expectLeft("2 (10 s); 3 (6 s)");
    expectLeft({});
    openWindow();
    expectLeft({});
    openWindow();
    giveBonus("000003\n");
    expectLeft("2 (10 s); 3 (9 s)");
    giveBonus("000004\n");
    expectLeft({});
}

TEST_F(LeavingTheFinish, ABibWithoutItsEnterIsNamedWhateverTheOfficialTurnsToInstead)
{
    const struct {
        const char* what;
        std::function<void()> turns;
        bool isNamed = true;
    } cases[] = {
        {"the withdrawn", [this] { test::click(*window_, "Toolbar1(10)"); }},
        {"a correction", [this] { test::click(*window_, "Toolbar1(7)"); }},
        {"an insertion", [this] { test::click(*window_, "Toolbar1(6)"); }},
        {"the registration", [this] { test::click(*window_, "Command2(2)"); }},
        {"the box that seeks a bib", [this] { test::type(*window_, "Text4", "4\n"); }},
        {"the time limit", [this] { test::type(*window_, "Text3(1)", "20\n"); }},
        {"without times", [this] { test::click(*window_, "Option3(1)"); }},
        {"somebody who is still on the road", [this] { clickRow(grid("List1"), 0); }},
        {"himself there", [this] { clickRowTwice(grid("List1"), 5); }, false},
        {"the box for bibs", [this] { test::click(*window_, "Text4"), test::click(*window_, "Text1(0)"); }, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(9);
        keys("4\n032726\n7");
        c.turns();
        QCoreApplication::processEvents();
        EXPECT_EQ(window_->said().contains(text::finishNotEntered.with(7)), c.isNamed) << window_->said().toStdString();
    }
    EXPECT_EQ(typed("Text1(0)"), "7");
    test::type(*window_, "Text4", "8\n");
    for (const QString& said : {text::finishNotEntered.with(7), aboutBib(8, text::noEstaEntrat)})
        EXPECT_TRUE(window_->said().contains(said)) << window_->said().toStdString();
}

TEST_F(LeavingTheFinish, WhoLeavesWithAFullDiskIsToldThatTheArrivalsAreStored)
{
    open(5);
    keys("4\n032726\n");
    {
        test::Clerk clerk;
        const test::FullDisk full(0);
        clerk.answers(text::leaveUncounted, Answer::no);
        window_->close();
        EXPECT_TRUE(window_->isVisible());
        clerk.answers(text::leaveUncounted, Answer::yes);
        window_->close();
    }
    window_.reset();
    EXPECT_EQ(stored(), "4 27:26");
    leaveInterruptedFinish(race_);
    EXPECT_EQ(race_->record().classificats, 1) << "counted when the race is chosen again";
}

TEST_F(LeavingTheFinish, WhoLeavesARaceThatAnotherComputerDeletedOrReplacedIsNotToldThatItIsStored)
{
    open(5);
    keys("4\n032726\n");
    const QString folder = race_->folder(), aside = folder + " bis";
    test::Clerk clerk;
    platform::move(folder, aside);
    clerk.answers(text::leaveUnstored, Answer::no);
    window_->close();
    platform::makeFolder(folder);
    for (const QString& name : platform::fileNames(aside))
        platform::copyFile(platform::joined(aside, name), platform::joined(folder, name));
    clerk.answers(text::leaveUnstored, Answer::no);
    window_->close();
    EXPECT_TRUE(window_->isVisible());
}

}
