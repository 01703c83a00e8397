#include "common/race/journeys.h"
#include "common/race/race_archive.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "mtb/passes/corrections.h"
#include "mtb/texts.h"
#include "mtb/ui/console_fixture.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "racedata/categories/category_table.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "road/arrivals/arrival_book.h"
#include "support/desk/busy_official.h"
#include "support/killed.h"
#include "timetrial/texts.h"

#include <QDir>
#include <QLabel>
#include <QTabBar>
#include <QTimer>

namespace mtb {

using namespace std::chrono_literals;
using platform::Answer;

TEST_F(LapConsole, BibsAreTypedLapAfterLapAndLeavingHandsOnTheResults)
{
    start(4, oneGroup(2));
    ride("1@10:00 2@10:10 214@10:20");
    EXPECT_EQ(window_->said(), "El dorsal 214 no està inscrit.");
    EXPECT_EQ(focus(), "Text1");
    test::waitUntil([&] { return stored(2).voltesG == 1; });

    clerk_.answers(text::esteCorredorPaseDosVegadesVolta, Answer::ok);
    ride("2@20:00 1@20:30");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(shown("Label7"), "2");
    EXPECT_EQ(shown("Label20"), "00:09:30");
    EXPECT_EQ(listed(), "2 1");

    ride("3@21:00");
    clerk_.answers(text::listDoubtfulPasses, Answer::ok); // 214 may have been 3
    menu("Command6");
    window_.reset();
    test::waitUntil([&] { return next_ == common::Job::classifications; });
    EXPECT_EQ(std::pair(stored(3).clasificacio, stored(3).voltes), std::pair(3, 1));
}

TEST_F(LapConsole, WhoeverOnlyLooksAtTheRaceHasNotWorkedOnIt)
{
    start(4, oneGroup(1));
    ride("1@10:00 4@10:10 2@10:20 3@10:30");
    const auto leave = [this] {
        test::click(*window_, "Command3");
        window_.reset();
    };
    leave();
    road::ArrivalBook(event_, 0).store(
        {}, [this](racedata::Arrivals& arrivals) { arrivals.posaPenalTemps(stored(1).id, "00:00:30"); });
    common::noteAsUntouched(event_->folder());
    const auto placeOfFirst = [this] { return racedata::LapFiles(event_->folder(), 1, 1).read(1).at(0).ClasCat; };
    EXPECT_EQ(placeOfFirst(), 1);

    open();
    leave();
    EXPECT_EQ(placeOfFirst(), 2);
    EXPECT_FALSE(common::wasWorkedOn(event_->folder()));

    open();
    run("UPDATE master SET retirat='R' WHERE dorsal=3");
    leave();
    EXPECT_TRUE(common::wasWorkedOn(event_->folder()));

    open();
    run("UPDATE master SET retirat='' WHERE dorsal=3");
    common::packRaces(event_->folder(), "C:\\Copia.zip");
    leave();
    EXPECT_FALSE(common::wasWorkedOn(event_->folder()));
}

TEST_F(LapConsole, WhoeverReadsOutTheListNamesTheLeaderThoughNobodyAskedForAClassification)
{
    start(6, oneGroup(3));
    ride("1@10:00 2@10:05 3@10:10 4@10:15 5@10:20 6@10:25");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    int second = 0;
    for (const int dorsal : {3, 2, 1}) {
        ride(QString("%1@20:0%2").arg(dorsal).arg(++second));
        test::waitUntil([&] { return stored(dorsal).voltesG == 2; });
    }
    EXPECT_EQ(listed(), "3 2 1 4 5 6");
}

TEST_F(LapConsole, WhoPassedBeforeTheLastLapWasOpenedHasEndedItWithThatPass)
{
    start(3, oneGroup(2));
    ride("1@10:00 2@10:10 3@10:20");
    clerk_.answers(text::esteCorredorPaseDosVegadesVolta, Answer::cancel);
    ride("1@20:00");
    EXPECT_TRUE(window_->said().contains(text::howLapsBegin));
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("2@21:00 3@21:05");
    test::waitUntil([&] { return stored(3).voltesG == 2; });
    EXPECT_EQ(std::pair(stored(1).voltesG, stored(1).tempsTotal), std::pair(2, QString("00:20:00")));
    EXPECT_EQ(listed(), "1 2 3");
}

TEST_F(LapConsole, RidersTypedUnderTheQuestionOfTheLapButtonBeginTheLapThoughThePowerFails)
{
    start(4, oneGroup(3));
    ride("1@00:50 2@00:52 3@00:54 4@00:56");
    window_.reset();
    platform::writeLines(event_->file("pendents1.txt"), {"3,00:01:41:000", "2,00:01:44:000"});
    open();
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    EXPECT_EQ(passesOnDisk(2), QStringList({"3 01:41", "2 01:44"}));
}

TEST_F(LapConsole, BibsTypedUnderTheLapQuestionKeepTheirTimes)
{
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10");
    platform::seat(nullptr);
    QTimer::singleShot(0, [&] {
        QWidget& question = test::opened("question");
        EXPECT_TRUE(question.findChild<QLabel*>("questionText")->text().contains("\n\n1  "));
        ride("2@20:04");
        test::typeOn("3");
        EXPECT_TRUE(question.isVisible());
        clock_.pass(9s);
        for (QPushButton* answer : question.findChildren<QPushButton*>())
            if (answer->property("role") == "main")
                answer->click();
    });
    ride("1@20:00");
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "2 20:04"}));
    EXPECT_EQ(shown("Text1"), "3");
}

TEST_F(LapConsole, WhatIsChosenStaysThePassOrRiderWhileAnotherComputerPutsTheLapRight)
{
    start(9, oneGroup(3));
    ride("1@10:00 2@10:01 3@10:02 4@10:03 5@10:04 6@10:05");
    common::Race same(installation(), event_->folder());
    LapRace other(same, 0, clock_);
    const auto deleteFirst = [&] { esborraEntrada(other, {1, 1}); };
    platform::Grid& passes = grid("MSFlexGrid1");

    selectPass(5);
    deleteFirst();
    test::waitUntil([&] { return passes.model()->rowCount() == 5; });
    EXPECT_EQ(passes.currentRow(), 3);

    passes.editCell(3, 1);
    deleteFirst();
    test::typeOn("7\n");
    EXPECT_EQ(passesOnDisk(1), QStringList({"3 10:02", "4 10:03", "7 10:04", "6 10:05"}));

    selectPass(3);
    {
        test::BusyOfficial official({[&] { deleteFirst(); }});
        test::press(Qt::Key_Delete);
    }
    platform::seat(&clerk_);
    EXPECT_EQ(passesOnDisk(1), QStringList({"4 10:03", "6 10:05"}));

    run("INSERT INTO categorias (categoria) VALUES ('ELITE')");
    selectPass(2);
    menu("va0");
    deleteFirst();
    QWidget& picker = test::opened("FormTriaCategories");
    test::click(picker, "BotoTotesCategories");
    test::typeOn("ELITE");
    test::click(picker, "BotoAceptar");
    EXPECT_EQ(stored(6).categoria, "ELITE");
}

TEST_F(LapConsole, WhoPassesOnAnotherComputerUnderTheQuestionIsAskedAboutBeforeTheLapIsDeleted)
{
    start(3, oneGroup(3));
    ride("1@10:00");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    common::Race same(installation(), event_->folder());
    LapRace other(same, 0, clock_);
    {
        test::BusyOfficial official({[&] {
            PassRegistration(other).enter({2, at("20:00")}, [](int) { return false; });
        }});
        menu("Command26");
        ASSERT_EQ(official.asked().size(), 2);
        EXPECT_TRUE(official.asked().last().endsWith(text::bibsConcerned.with(2)));
    }
    platform::seat(&clerk_);
    EXPECT_EQ(shown("Label7"), "1");
}

TEST_F(LapConsole, PassesThatTheDiskRefusesWaitWithTheirTimes)
{
    start(20, oneGroup(3));
    ride("1@10:00");
    {
        const test::FullDisk full(70);
        ride("2@10:05");
        EXPECT_EQ(shown("Text1"), "2");
        ride("13@10:09");
        EXPECT_TRUE(window_->said().contains("2, 13"));
    }
    clock_.pass(1min);
    test::press(Qt::Key_Return);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "13 10:09"}));
    EXPECT_EQ(shown("Text1"), "");
}

TEST_F(LapConsole, BibsThatWaitStayInTheirRaceAndAreNotLeftBehindUnasked)
{
    start(20, twoGroups(2));
    ride("1@10:00");
    {
        const test::FullDisk full(10);
        ride("2@10:05");
        test::click(*window_, "Command10(2)");
        EXPECT_TRUE(window_->said().startsWith("Falta desar: 2."));
        clerk_.answers(text::leaveWithBibsNotStored, Answer::cancel);
        EXPECT_FALSE(window_->close());
    }
    EXPECT_TRUE(window_->close());
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
    EXPECT_EQ(stored(2).voltesG, 1);
}

TEST_F(LapConsole, WhoeverTypesOnUnderAQuestionOfLeavingStaysAndLosesNobody)
{
    start(20, oneGroup(2));
    ride("1@10:00");
    {
        const test::FullDisk full(10);
        ride("2@10:05");
        const test::BusyOfficial official({[&] { ride("3@10:10"); }});
        EXPECT_FALSE(window_->close());
        EXPECT_EQ(official.asked().size(), 1);
    }
    const QString database = event_->file(files::raceDatabase);
    platform::move(database, database + " 2");
    {
        const test::BusyOfficial official({[&] { ride("4@10:15"); }});
        EXPECT_FALSE(window_->close());
        EXPECT_EQ(official.asked().size(), 1);
    }
    platform::move(database + " 2", database);
    platform::seat(&clerk_);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 10:10", "4 10:15"}));
    EXPECT_TRUE(window_->close());
    EXPECT_EQ(stored(4).voltesG, 1);
}

TEST_F(LapConsole, BibsThatWaitedWhenTheProgramEndedAreThereAgain)
{
    start(20, oneGroup(3));
    ride("1@10:00");
    {
        const test::FullDisk full(70);
        ride("2@10:05 13@10:09");
    }
    window_.reset();
    open();
    EXPECT_TRUE(window_->said().contains("2, 13"));
    test::press(Qt::Key_Return);
    window_.reset();
    open();
    test::press(Qt::Key_Escape);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "13 10:09"}));
}

TEST_F(LapConsole, ABibThatWaitsHereIsNotStoredAgainOnceAnotherComputerHasTakenItOver)
{
    start(20, oneGroup(3));
    ride("1@10:00");
    {
        const test::FullDisk full(70);
        ride("2@10:05 13@10:09 4@10:12");
    }
    const QString notes = event_->file("pendents1.txt");
    platform::writeLines(notes, {"2,00:10:05:000", "4,00:10:12:000"});
    test::press(Qt::Key_Return);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "4 10:12"}));
    EXPECT_FALSE(platform::exists(notes));
}

TEST_F(LapConsole, BibsThatWaitOutliveADriveThatIsAwayForAMoment)
{
    start(20, oneGroup(3));
    ride("1@10:00");
    {
        const test::FullDisk full(70);
        ride("2@10:05 13@10:09");
    }
    const QString folder = platform::realPath(event_->folder()), away = folder + " away";
    ASSERT_TRUE(QDir().rename(folder, away));
    ride("4@10:12");
    ASSERT_TRUE(QDir().rename(away, folder));
    DadesPas taken{.Dorsal = 2, .Reserva = markOf(at("10:05"))}; // though the disk had said no
    taken.setTime(at("10:05"), false);
    racedata::LapFiles(event_->folder(), 1, 1).lap(1).append(taken);
    test::press(Qt::Key_Return);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "13 10:09", "4 10:12"}));
}

TEST_F(LapConsole, BibsThatWaitOnAnotherComputerStayNotedAndPassHereOnceItHasBrokenDown)
{
    start(20, oneGroup(3));
    event_->showAsOpen();
    auto other = std::make_unique<common::Race>(installation(), event_->folder());
    other->showAsOpen();
    const QString notes = event_->file("pendents1.txt");
    const QStringList waiting = {"2,00:10:05:000", "13,00:10:09:000"};
    platform::writeLines(notes, waiting);
    ride("1@10:00 3@10:12");
    platform::seat(nullptr);
    QTimer::singleShot(0, [&] {
        QWidget& question = test::opened("question");
        ride("3@20:04");
        EXPECT_EQ(platform::readLines(notes),
            QStringList(waiting) << "1,00:20:00:000"
                                 << "3,00:20:04:000");
        for (QPushButton* answer : question.findChildren<QPushButton*>())
            if (answer->property("role") == "main")
                answer->click();
    });
    ride("1@20:00");
    platform::seat(&clerk_);
    EXPECT_EQ(platform::readLines(notes), waiting);
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "3 20:04"}));

    other.reset();
    test::show(*window_);
    ride("4@20:10");
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "3 20:04", "2 10:05", "13 10:09", "4 20:10"}));
    EXPECT_FALSE(platform::exists(notes));
}

TEST_F(LapConsole, TheListOfBibsPassesOnlyAfterAQuestion)
{
    start(4, oneGroup(3));
    platform::writeLines(event_->file("Dorsals.txt"), {" 1 ", " 2 "});
    clerk_.answers(text::listedBibsPassNow, Answer::cancel);
    menu("ut3");
    EXPECT_EQ(passesOnDisk(1).size(), 0);
    clerk_.answers(text::listedBibsPassNow, Answer::ok);
    menu("ut3");
    EXPECT_EQ(passesOnDisk(1).size(), 2);
}

TEST_F(LapConsole, WhomTheRaceDoesNotHaveIsNamedWhenAFileBringsHim)
{
    start(4, twoGroups(2));
    platform::writeLines(event_->file("Dorsals.txt"), {" 1 ", " 3 ", " 99 "});
    clerk_.answers(text::listedBibsPassNow, Answer::ok);
    menu("ut3");
    EXPECT_EQ(window_->said(), text::passesLoadedButAbsent.with(text::passesLoaded.with(3), "3, 99"));
}

TEST_F(LapConsole, AFileThatGrowsIsLoadedTwiceIntoTheSameEarlierLap)
{
    start(5, oneGroup(3));
    ride("1@10:00");
    clock_.pass(11min);
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    test::choose(*window_, "Combo2", "1");
    const QString path = event_->file("temps.txt");
    const auto load = [&](const QStringList& lines) {
        platform::writeLines(path, lines);
        clerk_.answers(text::estaOpcionPotCarregarDorsalsTemps, Answer::ok);
        clerk_.chooses(text::entradaDeDorsals, platform::realPath(path));
        menu("ut4");
    };
    load({" 1,00:10:00", " 2,00:10:05", " 3,00:10:09"});
    load({" 1,00:10:00", " 2,00:10:05", " 3,00:10:09", " 4,00:10:12"});
    clerk_.reads("2 (00:09:05)");
    load({" 1,00:10:00", " 2,00:09:05"});
    clerk_.answers(text::clockOfFileIsUnknown, Answer::cancel);
    load({" 2,00:09:05", " 5,00:09:12"});
    load({" 1,00:09:56", " 2,00:10:01", " 5,00:10:12"});
    EXPECT_TRUE(window_->said().contains("00:00:04")) << "the difference of the clocks";
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 10:09", "4 10:12", "5 10:16"}));
}

TEST_F(LapConsole, TheOfficialDecidesAboutTheClockOfAFileThatNoRiderConfirms)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:05 3@10:10");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("1@20:00");
    const QString path = event_->file("temps.txt");
    const auto load = [&](const QStringList& lines, std::optional<Answer> answer) {
        platform::writeLines(path, lines);
        clerk_.answers(text::estaOpcionPotCarregarDorsalsTemps, Answer::ok);
        clerk_.chooses(text::entradaDeDorsals, platform::realPath(path));
        if (answer)
            clerk_.answers(text::clockOfFileIsUnknown, *answer);
        menu("ut4");
    };
    const QStringList lines = {"1,00:19:30", "2,00:19:35", "3,00:19:40"}; // his clock is half a minute behind
    load(lines, Answer::cancel);
    EXPECT_EQ(window_->said(), text::passesLoaded.with(0));
    EXPECT_EQ(passesOnDisk(2), QStringList("1 20:00"));
    clerk_.reads("1 (00:19:30)");
    load(lines, Answer::ok);
    EXPECT_EQ(passesOnDisk(2), QStringList({"2 19:35", "3 19:40", "1 20:00"}));

    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("1@30:00 2@30:05");
    load({"3,00:29:40"}, {}); // he has decided already
    EXPECT_EQ(window_->said(), text::passesLoaded.with(1));
    load({"1,00:29:30"}, Answer::cancel); // but now a rider tells otherwise
}

TEST_F(LapConsole, FitsTheScreenInEveryRaceAndWithALongTitle)
{
    prepare(9, twoGroups(2));
    event_->changeRecord([](common::RegistreCursa& record) { record.titolCursa = QString(60, u'M'); });
    open();
    test::press(Qt::Key_Return);
    menu("opp0(5)");
    test::click(*window_, "Command10(2)");
    EXPECT_LE(window_->width(), 1366);
}

TEST_F(LapConsole, ShowsWhenEachWaveStarts)
{
    clock_.setHour(QTime(10, 0));
    start(6, twoGroups());
    EXPECT_TRUE(window_->windowTitle().contains("10:00:00, 10:02:00")) << window_->windowTitle().toStdString();
}

TEST_F(LapConsole, ABibTypedUnderTheQuestionOfTheLapButtonDoesNotAnswerIt)
{
    start(4, oneGroup(3));
    ride("1@10:00");
    platform::seat(nullptr);
    QTimer::singleShot(0, [&] {
        QWidget& question = test::opened("question");
        ride("1@20:00");
        EXPECT_EQ(platform::readLines(event_->file("pendents1.txt")), QStringList("1,00:20:00:000"));
        for (QPushButton* answer : question.findChildren<QPushButton*>())
            if (answer->property("role") == "main")
                answer->click();
    });
    test::control<QPushButton>(*window_, "Command5(0)").click();
    EXPECT_EQ(passesOnDisk(2), QStringList("1 20:00"));
}

TEST_F(LapConsole, WhoeverDeletesARepeatedPassThatCountsIsToldWhatIsLost)
{
    start(3, oneGroup(2));
    for (const Answer answer : {Answer::cancel, Answer::cancel, Answer::ok})
        clerk_.answers(text::esteCorredorPaseDosVegadesVolta, answer);
    ride("1@10:00 2@10:05 3@10:10 3@10:12 1@20:00 2@20:05");
    test::choose(*window_, "Combo2", "1");
    const QAbstractItemModel& passes = *grid("MSFlexGrid1").model();
    EXPECT_EQ(passes.index(3, 2).data(), "ENTRADO lugar 3");
    EXPECT_EQ(passes.index(4, 2).data(), text::furtherLapOf.with(2, "Vidal, Oriol"));
    platform::seat(nullptr);
    for (const int place : {4, 5}) {
        QString asked;
        selectPass(place);
        QTimer::singleShot(0, [&] {
            for (const QLabel* label : test::opened("question").findChildren<QLabel*>())
                asked += label->text();
            test::press(Qt::Key_Escape);
        });
        test::press(Qt::Key_Delete);
        test::opened("FormRavodBTT");
        EXPECT_EQ(asked.contains(text::furtherLapWillBeLost.with(1, 2)), place == 5) << asked.toStdString();
    }
}

TEST_F(LapConsole, RidersTypedUnderTheQuestionOfACorrectionPassBehindItWhateverTheAnswer)
{
    start(15, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20");
    platform::seat(nullptr);
    const auto accept = [] { test::opened("question").findChildren<QPushButton*>().last()->click(); };
    selectPass(3);
    QTimer::singleShot(0, [&] {
        test::opened("question");
        ride("4@10:30");
        test::typeOn("1");
        accept();
    });
    test::press(Qt::Key_Delete);
    test::opened("FormRavodBTT");
    test::typeOn("5\n");
    selectPass(1);
    QTimer::singleShot(0, [&] {
        test::opened("question");
        ride("6@10:40");
        test::press(Qt::Key_Escape);
    });
    test::press(Qt::Key_Delete);
    test::opened("FormRavodBTT");
    const QStringList firstLap = {"1 10:00", "2 10:10", "4 10:30", "15 10:30", "6 10:40"};
    EXPECT_EQ(passesOnDisk(1), firstLap);

    platform::seat(&clerk_);
    clerk_.answers(text::esteCorredorPaseDosVegadesVolta, Answer::cancel);
    ride("2@20:00");
    selectPass(6);
    platform::seat(nullptr);
    QTimer::singleShot(0, [&] {
        test::opened("question");
        ride("1@20:05");
        platform::seat(&clerk_);
        clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
        accept();
    });
    menu("va3");
    EXPECT_EQ(passesOnDisk(2), QStringList({"2 20:00", "1 20:05"}));
}

TEST_F(LapConsole, RidersTypedUnderTheQuestionOfTheClockPassBeforeItStops)
{
    start(4, oneGroup(3));
    ride("1@10:00");
    const test::BusyOfficial official({[&] { ride("2@10:05 3@10:10"); }});
    menu("op(0)");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 10:10"}));
    EXPECT_FALSE(test::find(*window_, "Text1")->isEnabled());
}

TEST_F(LapConsole, RidersTypedUnderWhatTheRiderListHadToTellPassToo)
{
    start(4, oneGroup(3));
    ride("1@10:00");
    const test::BusyOfficial official({[&] { ride("2@10:05"); }});
    window_->tellFirst("11");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
}

TEST_F(LapConsole, TheAutomaticRefreshLeavesKeysAndListAlone)
{
    start(30, twoGroups());
    test::click(*window_, "Command8(1)");
    test::click(*window_, "Check13");
    window_->findChild<QTimer*>("Timer5")->setInterval(1ms);
    ride("1@10:00 3@12:30");
    test::typeOn("2");
    test::waitUntil([&] { return listed() == "3"; });
    ride("1@12:40");
    EXPECT_EQ(passesOnDisk(1).last(), "21 12:40");
}

TEST_F(LapConsole, AsLongAsTheClassificationIsAnOldOneTheOfficialIsTold)
{
    start(4, oneGroup(3));
    run("CREATE TRIGGER refuse BEFORE UPDATE ON master BEGIN SELECT raise(ABORT,'refused'); END");
    ride("1@10:00");
    test::press(Qt::Key_Escape);
    const QString told = window_->said();
    EXPECT_TRUE(told.contains("refused")) << told.toStdString();
    ride("2@10:10");
    EXPECT_EQ(window_->said(), told);
    run("DROP TRIGGER refuse");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), "");
    EXPECT_EQ(listed(), "1 2");
}

TEST_F(LapConsole, AMissedPassOfAnEarlierLapIsPutIn)
{
    start(6, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:30");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("4@20:00 1@20:05");

    test::choose(*window_, "Combo2", "1");
    EXPECT_EQ(grid("MSFlexGrid1").selectedRows(), std::vector(1, 0)) << "what the keys are about is to be seen";
    selectPass(3);
    test::typeOn("5\n"); // a rider arrives
    test::press(Qt::Key_Insert);
    test::typeOn("4\n");
    EXPECT_FALSE(grid("MSFlexGrid1").isEditing()) << "the next keys must not change the next pass";
    grid("MSFlexGrid1").goTo(0);
    grid("MSFlexGrid1").editCell(0, 6);
    test::typeOn("000960\n");
    EXPECT_FALSE(window_->said().isEmpty());
    test::typeOn("000959\n");
    test::press(Qt::Key_Down);
    test::typeOn("001020\n");
    test::press(Qt::Key_Escape);
    clerk_.answers(text::refusedBibsHavePassed, Answer::yes);
    test::press(Qt::Key_Escape);

    EXPECT_EQ(passesOnDisk(1), QStringList({"1 09:59", "2 10:10", "3 10:20", "4 10:30"}));
    EXPECT_EQ(passesOnDisk(2), QStringList({"4 20:00", "1 20:05", "5 20:05"}));
    EXPECT_EQ(listed(), "4 1 2 3 5");
    EXPECT_EQ(focus(), "Text1");
}

TEST_F(LapConsole, BibsTypedWhileAnEarlierLapIsShownWaitWithTheirTimesUntilTheOfficialDecides)
{
    start(6, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 4@10:30");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("1@20:00");
    test::choose(*window_, "Combo2", "1");
    ride("2@20:10 3@20:20");
    EXPECT_EQ(passesOnDisk(2), QStringList("1 20:00"));
    const QString refusal = text::bibsAreRefused.with("2 (00:20:10), 3 (00:20:20)");
    EXPECT_EQ(window_->said(), text::earlierLapIsShown.with(1) + u'\n' + refusal);

    window_.reset(); // the program ends
    open();
    EXPECT_EQ(window_->said(), refusal);
    clerk_.answers(text::refusedBibsHavePassed, Answer::cancel);
    test::press(Qt::Key_Escape);
    ride("4@20:30");
    EXPECT_EQ(window_->said(), refusal);
    clerk_.answers(text::refusedBibsHavePassed, Answer::yes);
    test::press(Qt::Key_Escape);
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "2 20:10", "3 20:20", "4 20:30"}));
    EXPECT_EQ(window_->said(), "");

    test::choose(*window_, "Combo2", "1");
    ride("5@20:40"); // a pass that he misses there
    clerk_.answers(text::refusedBibsHavePassed, Answer::cancel);
    EXPECT_FALSE(window_->close());
    clerk_.answers(text::refusedBibsHavePassed, Answer::no);
    EXPECT_TRUE(window_->close());
    EXPECT_EQ(passesOnDisk(2).size(), 4);
}

TEST_F(LapConsole, BehindACorrectedBibTheNextKeysArePassesUnlessTheOperatorLeadsOn)
{
    start(9, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20");
    grid("MSFlexGrid1").editCell(0, 1);
    test::typeOn("4\n");
    grid("MSFlexGrid1").editCell(1, 1);
    test::press(Qt::Key_Return); // it was right
    ride("5@10:30");
    EXPECT_EQ(passesOnDisk(1), QStringList({"4 10:00", "2 10:10", "3 10:20", "5 10:30"}));

    grid("MSFlexGrid1").goTo(0);
    grid("MSFlexGrid1").editCell(0, 1);
    test::typeOn("6");
    test::press(Qt::Key_Down);
    test::typeOn("7");
    test::press(Qt::Key_Down);
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    EXPECT_FALSE(grid("MSFlexGrid1").isEditing());
    ride("6@20:00 7@20:10");
    EXPECT_EQ(passesOnDisk(1), QStringList({"6 10:00", "7 10:10", "3 10:20", "5 10:30"}));
    EXPECT_EQ(passesOnDisk(2), QStringList({"6 20:00", "7 20:10"}));
}

TEST_F(LapConsole, BehindABibThatLeavesItsListWhenItIsCorrectedTheNextKeysArePasses)
{
    start(9, oneGroup(4));
    test::click(*window_, "Check1");
    ride("1@10:00 2@10:10 1@14:00 0@14:10 1@20:00 2@20:10");
    test::choose(*window_, "Combo2", "2");
    grid("MSFlexGrid1").editCell(0, 1);
    test::typeOn("3\n");
    ride("4@20:20");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:10", "3 14:00", "0 14:10"}));
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "2 20:10", "4 20:20"}));
}

TEST_F(LapConsole, WhoIsMovedAgainstTheTimesIsSaidToStayWhereHisTimeIs)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:00 3@10:01");
    selectPass(2);
    menu("Va6(3)");
    EXPECT_EQ(window_->said(), "");
    selectPass(3);
    menu("Va6(3)");
    EXPECT_EQ(window_->said(), text::timeDecidesNotPlace);
    menu("Va6(4)");
    EXPECT_EQ(window_->said(), "") << "he is back";
    EXPECT_EQ(passesOnDisk(1), QStringList({"2 10:00", "1 10:00", "3 10:01"}));
}

TEST_F(LapConsole, BehindACorrectedTimeABibIsAPass)
{
    start(9, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20");
    grid("MSFlexGrid1").editCell(0, 6);
    test::typeOn("000958\n");
    ride("4@10:30 214@10:40");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 09:58", "2 10:10", "3 10:20", "4 10:30", "214 10:40 NO INSCRITO"}));

    grid("MSFlexGrid1").editCell(0, 6);
    test::typeOn("0009\n");
    EXPECT_TRUE(grid("MSFlexGrid1").isEditing()) << "half a time is no bib";
    test::typeOn("5");
    test::press(Qt::Key_Down);
    EXPECT_EQ(passesOnDisk(1).size(), 5) << "nor is one that an arrow leaves";
}

/// As bib 50 of the only category that is offered.
static void registerRider(QWidget& form)
{
    for (const auto& [box, keys] : std::map<int, QString>{
             {0, "50"}, {1, "ANNA"}, {2, "PRAT"}, {4, "10012345678"}, {5, "4567"}, {6, "ESP20060101"}, {7, "CLUB"}})
        test::type(form, platform::indexed("Texto", box), keys);
    test::choose(form, "ComboCategoria", test::control<platform::ChoiceBox>(form, "ComboCategoria").itemText(0));
    test::click(form, "botoValidarDades");
}

TEST_F(LapConsole, TheRiderOfAPassWithoutBibIsRegisteredFromTheList)
{
    start(3, twoGroups());
    run("INSERT INTO categorias (categoria,Edad_Final,MOUNTAIN_BIKE) VALUES ('SUB21',99,'*')");
    ride("1@10:00 @12:30");
    selectPass(2);
    test::press(Qt::Key_Return);
    registerRider(test::opened("FormEntradaDades"));

    test::waitUntil([&] { return listed() == "1 50"; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "50 12:30"}));
    EXPECT_EQ(stored(50).tempsTotal, "00:10:30");
    EXPECT_EQ(focus(), "Text1");
}

TEST_F(LapConsole, WhoIsRegisteredFromHisPassIntoAnotherRaceIsSaidToRideThere)
{
    start(3, twoGroups(2));
    run("INSERT INTO categorias (categoria,Edad_Final,MOUNTAIN_BIKE) VALUES ('SUB21',99,'*')");
    ride("1@10:00 50@12:30");
    selectPass(2);
    test::press(Qt::Key_Return);
    registerRider(test::opened("FormEntradaDades"));

    test::waitUntil([&] { return window_->said() == text::bibRidesInOtherRace.with(50, 2); });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "50 12:30 NO INSCRITO"}));
}

TEST_F(LapConsole, RidersWhoArriveWhileAPassIsRegisteredKeepTheirTimesAndItKeepsItsBib)
{
    start(3, oneGroup(3));
    ride("90@10:00");
    selectPass(1);
    test::press(Qt::Key_Return);
    QWidget& form = test::opened("FormEntradaDades");
    ride("1@10:05 2@10:09");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(0)").text(), "90");
    test::press(Qt::Key_Escape);
    test::waitUntil([&] { return passesOnDisk(1).size() == 3; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"90 10:00 NO INSCRITO", "1 10:05", "2 10:09"}));
}

TEST_F(LapConsole, APackIsPickedFromThoseWhoHaveNotPassed)
{
    start(14, oneGroup(3));
    ride("1@10:00 2@10:10");
    selectPass(2);
    menu("va11");
    QWidget& dialog = test::opened("Frame7");
    test::typeOn("5\n1\n77\n11\n");
    test::click(dialog, "Command24(0)");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:10", "5 10:10", "11 10:10"}));
}

TEST_F(LapConsole, WhoHasSoughtABibIsToldHowPassesGoOn)
{
    start(3, oneGroup(2));
    ride("1@10:00");
    for (const char* const box : {"Text2", "Text3"}) {
        test::type(*window_, box, "1\n");
        EXPECT_TRUE(window_->said().endsWith(text::searchGoesOn)) << box;
    }
    test::press(Qt::Key_Space);
    ride("2@10:05");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
}

TEST_F(LapConsole, RidersWithdrawOnTheirTabAndComeBack)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:10");
    const int width = window_->width();
    auto& tabs = test::control<QTabBar>(*window_, "llistes");
    tabs.setCurrentIndex(1);
    EXPECT_EQ(listed(), "3");
    tabs.setCurrentIndex(3);
    test::find(*window_, "Text13")->setFocus();
    test::typeOn("1\n77\n");
    EXPECT_EQ(window_->said(), "El dorsal 77 no està inscrit.");
    EXPECT_EQ(listed(), "1");
    EXPECT_EQ(platform::readLines(event_->file("retirats.dat")), QStringList("   1"));
    test::press(Qt::Key_Escape);
    EXPECT_EQ(listed(), "2");
    clerk_.answers(text::esteCorredorPaseDosVegadesVolta, Answer::ok);
    test::typeOn("1\n"); // he was withdrawn by mistake
    EXPECT_EQ(window_->said(), text::bibHasWithdrawn.with(1));

    tabs.setCurrentIndex(3);
    test::find(*window_, "Text13")->setFocus();
    grid("DataGrid1").setFocus();
    Q_EMIT grid("DataGrid1").chosen(0);
    EXPECT_EQ(focus(), "Text13") << "the right one may be typed next";
    test::press(Qt::Key_Escape);
    EXPECT_EQ(listed(), "1 2");
    EXPECT_EQ(window_->width(), width) << "no list needs the room of two";
}

TEST_F(LapConsole, WhoeverLooksAtTheWithdrawnGoesOnWithThePasses)
{
    prepare(5, oneGroup(3));
    open();
    auto& tabs = test::control<QTabBar>(*window_, "llistes");
    tabs.setCurrentIndex(3);
    test::typeOn("4\n5\n"); // they do not start
    EXPECT_EQ(listed(), "4 5");
    tabs.setCurrentIndex(0);
    test::press(Qt::Key_Return);
    started_ = clock_.steady();

    tabs.setCurrentIndex(3);
    EXPECT_EQ(window_->said(), text::withdrawnHaveTheirBox);
    ride("1@10:00 2@10:05");
    grid("DataGrid1").setFocus();
    Q_EMIT grid("DataGrid1").chosen(0);
    EXPECT_EQ(listed(), "5");
    ride("4@10:10 3@10:15");
    EXPECT_EQ(listed(), "5");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "4 10:10", "3 10:15"}));
}

TEST_F(LapConsole, OnlyAWholeHourStartsTheClockAndEachRaceHasItsOwn)
{
    prepare(3, twoGroups(2));
    open();
    for (const char* typed : {"0958\n\n", "250000\n\n"}) {
        test::type(*window_, "Text14", typed);
        EXPECT_FALSE(test::find(*window_, "Text1")->isEnabled()) << typed;
    }
    test::click(*window_, "Command7(0)");
    test::type(*window_, "Text14", "095800\n\n");
    test::typeOn("1\n");
    EXPECT_EQ(passesOnDisk(1), QStringList("1 03:00"));

    test::click(*window_, "Command10(2)");
    EXPECT_EQ(focus(), "Command1");
    test::typeOn("3\n"); // the leader passes, and nobody has started the clock
    EXPECT_EQ(window_->said(), text::lapRaceNotStarted);
    test::typeOn("3");
    clock_.pass(1min);
    test::typeOn("\n"); // the start
    clock_.pass(7s);
    test::typeOn("3\n");
    EXPECT_EQ(passesOnDisk(1, 2), QStringList("3 00:07"));
    EXPECT_EQ(window_->said(), "");

    const auto stop = [this] {
        clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
        menu("op(0)");
    };
    stop();
    EXPECT_EQ(window_->said(), text::clockHasCounted.with("10:01:00", text::startLapClock));
    test::typeOn("\n"); // started anew by mistake
    EXPECT_EQ(window_->said(), text::passesKeepTheirTimes.with(text::borraLaVoltaActual));
    for (const char* const again : {"", "the same hour"}) {
        SCOPED_TRACE(again);
        stop();
        const QString hours = window_->said();
        test::type(*window_, "Text14", "250000\n\n");
        EXPECT_TRUE(window_->said().contains(hours)) << "they are still needed";
        test::type(*window_, "Text14", "100000\n\n");
        EXPECT_EQ(window_->said(), text::passesFollowTheStart.with("10:00:00"));
        EXPECT_EQ(passesOnDisk(1, 2), QStringList("3 01:07"));
    }
}

TEST_F(LapConsole, TheRaceThatWasTimedLastIsInViewWhenTheNextWindowOpens)
{
    start(3, twoGroups(2));
    EXPECT_EQ(event_->cursaTriada, 1);
    test::click(*window_, "Command10(2)");
    EXPECT_EQ(event_->cursaTriada, 2);
    window_.reset();
    open();
    test::typeOn("\n3\n"); // Enter starts the clock
    EXPECT_EQ(passesOnDisk(1, 2).size(), 1);
}

TEST_F(LapConsole, ItsRaceIsThatOfTheGroupWhichTheFinishEntryHasChosen)
{
    racedata::LapSetup setup = twoGroups(2);
    setup.groups = {{3, 15, 0, {{"ELITE"}}}, {3, 15, 0, {{"SUB23"}}}, {2, 10, 0, {{"SUB21"}}, 2}};
    start(3, setup);
    const auto open = [&](int group) {
        window_.reset();
        event_->cursaTriada = group;
        LapConsole::open();
    };
    open(2);
    EXPECT_EQ(window_->findChild<QPushButton*>("Command10(1)")->isChecked(), true);
    EXPECT_EQ(event_->cursaTriada, 2) << "its group stays chosen";
    open(3);
    EXPECT_EQ(window_->findChild<QPushButton*>("Command10(2)")->isChecked(), true);
    test::click(*window_, "Command10(1)");
    EXPECT_EQ(event_->cursaTriada, 1) << "a group of the race that is in view now";
}

TEST_F(LapConsole, WhoRidesInAnotherRaceIsNotCalledUnregistered)
{
    start(3, twoGroups(2));
    ride("3@10:00");
    EXPECT_EQ(window_->said(), text::bibRidesInOtherRace.with(3, 2));
    const QString listed = grid("MSFlexGrid1").model()->index(0, 2).data().toString();
    EXPECT_EQ(listed, QString("%1, %2  ·  Cursa 2").arg(stored(3).cognom1, stored(3).nom));
    ride("99@10:05");
    EXPECT_EQ(window_->said(), "El dorsal 99 no està inscrit.");
}

TEST_F(LapConsole, RidersUnderOneBibAreNamedWhenItOpensUnlessTheyAreATeam)
{
    for (const auto type : {common::RaceType::linea, common::RaceType::resistencia}) {
        prepare(3, oneGroup(3), type);
        run("UPDATE master SET dorsal=2 WHERE dorsal=3");
        open();
        const bool isTeam = type == common::RaceType::resistencia;
        EXPECT_EQ(window_->said(), isTeam ? QString() : text::repeatedBibs.with(1, "2"));
    }
}

TEST_F(LapConsole, WhoRidesInAnotherRaceIsEditedFromHisPassUnlessHisBibMayBeSomebodyElses)
{
    const struct {
        const char* race2;
        const char* renumbered;
        bool isSomebodyElse;
    } cases[] = {
        {"3 6 9", "dorsal", false},
        {"3 4 9, one of them mistyped", "CASE dorsal WHEN 6 THEN 4 ELSE dorsal END", false},
        {"3 1 2, as each race has its own", "CASE dorsal WHEN 6 THEN 1 WHEN 9 THEN 2 ELSE dorsal END", true},
    };
    for (const auto& [race2, renumbered, isSomebodyElse] : cases) {
        SCOPED_TRACE(race2);
        prepare(9, twoGroups(2));
        run(QString("UPDATE master SET dorsal=%1").arg(renumbered));
        open();
        test::press(Qt::Key_Return);
        started_ = clock_.steady();
        ride("1@10:00 3@10:05");
        selectPass(2);
        test::press(Qt::Key_Return);
        QWidget& form = test::opened("FormEntradaDades");
        EXPECT_EQ(test::control<QLineEdit>(form, "Texto(1)").text(), isSomebodyElse ? QString() : stored(3).nom);
        test::press(Qt::Key_Escape);
    }
}

TEST_F(LapConsole, WhomTheRaceDoesNotAdmitIsNamedAndEditedFromHisPass)
{
    for (const int races : {1, 2}) {
        SCOPED_TRACE(races);
        prepare(3, twoGroups(races));
        run("UPDATE master SET categoria='MA-30' WHERE dorsal=2");
        open();
        test::press(Qt::Key_Return);
        started_ = clock_.steady();
        ride("1@10:00 2@10:05");
        const QString problem = text::riderIsNotAdmitted.with("El dorsal 2", "MA-30");
        EXPECT_EQ(window_->said(), problem);
        test::type(*window_, "Text2", "2\n");
        selectPass(2);
        test::press(Qt::Key_Return);
        QWidget& form = test::opened("FormEntradaDades");
        EXPECT_EQ(test::control<QLineEdit>(form, "Texto(1)").text(), stored(2).nom);
        test::press(Qt::Key_Escape);
        test::waitUntil([&] { return window_->said() == problem; });
    }
}

TEST_F(LapConsole, WithASingleEntryAndLapsOfAnyLengthABibThatIsTypedTwiceIsOneLapOrNamed)
{
    start(3, oneGroup(3));
    menu("mod1(1)");
    clerk_.enters(text::entraTempsEstimatVoltaHhMm, "00:00");
    menu("Command36");
    ride("1@00:30 2@00:31 1@00:33");
    EXPECT_EQ(window_->said(), text::bibCountsTwice.with(1));
    const auto ground
        = [&](int row) { return grid("MSFlexGrid1").model()->index(row, 2).data(Qt::BackgroundRole).value<QColor>(); };
    EXPECT_EQ(ground(2), platform::looks::attention.ground);
    ride("2@01:00");
    EXPECT_FALSE(ground(3).isValid());
    EXPECT_EQ(window_->said(), "");
    ride("2@01:01 2@01:03");
    EXPECT_EQ(passesOnDisk(1),
        QStringList({"1 00:30", "2 00:31", "1 00:33", "2 01:00", "2 01:01 ENTRADO", "2 01:03 ENTRADO"}));
    clerk_.enters(text::entraTempsEstimatVoltaHhMm, "00:02");
    menu("Command36");
    ride("1@01:40");
    EXPECT_EQ(window_->said(), "1 ENTRADO  ·  " + text::shortestLapIs.with("00:02"));
}

TEST_F(LapConsole, TheShortestChangeOfATriathlonIsOfferedWithItsSecondsAndStaysSo)
{
    startTriathlon(3, 4);
    clerk_.enters(text::entraTempsEstimatVoltaHhMm, "00:00:20"); // as it stands there
    menu("Command36");
    ride("1@15:00 2@15:10 2@15:25 1@15:40");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 15:00", "2 15:10", "2 15:25 ENTRADO", "1 15:40"}));
}

TEST_F(LapConsole, DigitsThatAreLeftInTheBoxRunIntoNoLaterBib)
{
    prepare(6, twoGroups(2));
    open();
    test::type(*window_, "Text14", "100500\n\n");
    test::typeOn("12\n");
    EXPECT_EQ(window_->said(), text::lapRaceNotStarted);
    clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
    menu("op(0)");
    test::typeOn("\n1\n2");
    EXPECT_EQ(passesOnDisk(1), QStringList("1 00:00"));

    test::click(*window_, "Command10(2)");
    test::typeOn("\n3\n");
    EXPECT_EQ(passesOnDisk(1, 2), QStringList("3 00:00"));
}

TEST_F(LapConsole, ATouchOfTheListBetweenItsFiguresMakesNoOtherBib)
{
    start(12, twoGroups());
    test::typeOn("1");
    QTest::mouseClick(grid("DataGrid1").viewport(), Qt::LeftButton);
    test::typeOn("2\n");
    EXPECT_EQ(passesOnDisk(1), QStringList("12 00:00"));
}

TEST_F(LapConsole, LapsAreChangedInTheMiddleOfTheRace)
{
    start(3, twoGroups());
    ride("1@10:00");
    menu("voltesKms");
    QWidget& dialog = test::opened("Frame10");
    test::press(Qt::Key_Delete);
    test::click(dialog, "Command28(1)");
    ASSERT_TRUE(dialog.isVisible());
    test::typeOn("5\n");
    EXPECT_EQ(test::find(dialog, "Label35(0)")->property("text"), "00:50:00");
    test::type(dialog, "Text9(0)", "24,5\n\n");
    EXPECT_EQ(shown("Label10"), "5");
    EXPECT_EQ(event_->record().grup(1).km, 24.5);
    EXPECT_EQ(stored(1).nVoltes, 5);

    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    menu("voltesKms");
    QWidget& again = test::opened("Frame10");
    test::type(again, "Text8(1)", "1");
    test::type(again, "Text8(0)", "1\n\n\n");
    EXPECT_EQ(window_->said(), "") << "whoever ends his last lap now stands in the second list, which must stay";

    menu("voltesKms");
    QWidget& left = test::opened("Frame10");
    test::type(left, "Text9(0)", "30");
    clerk_.answers(text::leaveUnstored, Answer::no);
    test::press(Qt::Key_Escape);
    ASSERT_TRUE(left.isVisible());
    test::type(left, "Text9(0)", "24,5"); // as it was
    test::press(Qt::Key_Escape);
    test::opened("FormRavodBTT");

    menu("voltesKms"); // somebody wanted to type 12
    test::type(test::opened("Frame10"), "Text8(0)", "12\n\n\n");
    EXPECT_EQ(shown("Label10"), "12");
}

TEST_F(LapConsole, WhereCategoriesAreRepeatedTheDistanceIsThatOfTheChosenGroup)
{
    prepare(2, twoGroups());
    storeSetup(*event_, twoGroups(), true);
    open();
    EXPECT_EQ(shown("Label51"), "1 - 15 Kms");
    test::control<QPushButton>(*window_, "Command8(1)").click();
    EXPECT_EQ(shown("Label51"), "2 - 10 Kms");
}

TEST_F(LapConsole, TheRaceIsCopiedWhileBibsAreTyped)
{
    start(4, oneGroup(2));
    menu("op(2)");
    ride("1@10:00");
    test::waitUntil([&] { return stored(1).voltesG == 1; });
    const QString copy = event_->installation().folders().copies + u'\\' + event_->record().titolCursa + ".zip";
    test::waitUntil([&] { return platform::exists(copy); });
    EXPECT_TRUE(common::RaceArchive(copy).race());
}

TEST_F(LapConsole, ADoubleClickOnAPlaceMakesADiploma)
{
    const auto diplomaOfSecond = [this] {
        platform::Grid& passes = grid("MSFlexGrid1");
        const QPoint place = passes.visualRect(passes.model()->index(1, 0)).center();
        QTest::mouseClick(passes.viewport(), Qt::LeftButton, {}, place);
        QTest::mouseDClick(passes.viewport(), Qt::LeftButton, {}, place);
        return test::control<QLabel>(test::opened("Diploma"), "Label6").text();
    };
    start(4, oneGroup(1));
    ride("2@10:00 1@10:10");
    EXPECT_EQ(diplomaOfSecond(), "Oriol Vidal Vidal  -  2º Clas.");

    start(6, twoGroups());
    ride("1@10:00 3@10:10");
    EXPECT_TRUE(diplomaOfSecond().endsWith("  -  1º Clas.")) << "who rides other laps than the winner";

    window_.reset();
    prepare(6, oneGroup(3), common::RaceType::teamRelay);
    run("UPDATE master SET dorsal=1+(id>3),copa=substr('abcabc',id,1)");
    open();
    test::press(Qt::Key_Return);
    started_ = clock_.steady();
    ride("2@10:00 1@10:10");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("1@20:00 2@20:10");
    test::choose(*window_, "Combo2", "1");
    EXPECT_EQ(diplomaOfSecond(), "Vidal, Roca, Güell  -  1º Clas.") << "by the place that the team has now";
}

}
