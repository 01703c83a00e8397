#include "support/devices/cable.h"
#include "support/other_computer.h"
#include "timetrial/leaving.h"
#include "timetrial/texts.h"
#include "timetrial/timing/chip_times.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/timing/interrupted_times.h"
#include "timetrial/ui/timing/arrival_panel.h"
#include "timetrial/ui/trial_window.h"

#include <QComboBox>

namespace timetrial {

class TimeTrialWindow : public TrialWindow { };

TEST_F(TimeTrialWindow, FromTheDrawToThePrintedClassification)
{
    makeRace(4);
    show();
    test::opened("Frame2");
    typeOn("1000\n000100\n\n");
    test::opened("FormRavod");

    command("Command1");
    QWidget& order = test::opened("Frame1");
    click(order, "Option1(2)");
    typeOn("1\n99\n2\n3\n");
    finishWith(order, "Command4(0)");
    EXPECT_EQ(column("MSFlexGrid1", 1), "4 3 2 1");

    test::Cable timy;
    connectTimy();
    click(*window_, "Command8");
    timy.send(" 0004 C0  00:00:00.2000 00\r");
    test::waitUntil([&] { return storedOf(4, "sortit1") == "S"; });
    hour_.pass(21min);

    typeOn("4");
    EXPECT_EQ(textOf("Label5(0)"), "Muñoz, Iván");
    timy.send(" 0000 C1  00:21:00.7590 00\r 0000 C1  00:21:30.1000 00\r");
    test::waitUntil([&] { return rowsOf("MSFlexGrid2") == 2; });
    hour_.pass(2min);
    typeOn("2\n");
    type(*window_, "Text3", "1");
    type(*window_, "Text4", "00251099\n");

    grid("MSFlexGrid2").editCell(1, 1);
    typeOn("3\n");
    EXPECT_EQ(focus(), "Text3");
    EXPECT_EQ(column("MSFlexGrid2", 1), "4 3 2");
    EXPECT_EQ(column("DataGrid1", 2), "3 2 4 1");

    command("submenuimprimir(3)");
    test::opened("FormImpresioGeneral");
    press(Qt::Key_Return);
    test::waitUntil([&] { return !platform::fileNames(installation().folders().impresio, "*.pdf").isEmpty(); });
    const QStringList lines
        = *platform::readLines(platform::joined(installation().folders().impresio, "Clasificacion-CRI.txt"));
    EXPECT_TRUE(lines.value(8).startsWith("   1       3 Güell,Pau") && lines.value(8).endsWith("00:20:30-100"))
        << lines.join(u'\n').toStdString();
    EXPECT_TRUE(lines.value(11).endsWith("00:22:10-990 a     1:40 min."));

    test::opened("FormRavod");
    click(*window_, "Command5");
    EXPECT_TRUE(window_->isVisible()) << "the first press drops the port";
    click(*window_, "Command5");
    EXPECT_FALSE(window_->isVisible());
    EXPECT_EQ(stored("arribada"), "4 2 1 3");
}

TEST_F(TimeTrialWindow, ListsTheRacesOfAnEventOneBehindTheOther)
{
    makeRace(5, Type::contrarrellotgeIndividual, [](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')");
        record.grup(2).km = 10;
    });
    begin();
    show();
    click(*window_, "Command8");
    hour_.pass(20min);
    typeOn("5\n4\n3\n2\n");
    EXPECT_TRUE(window_->windowTitle().contains("16,4 / 10 Kms")) << qPrintable(window_->windowTitle());
    EXPECT_EQ(column("DataGrid1", 0), "1 1 2 2") << "race";
    EXPECT_EQ(column("DataGrid1", 2), "1 2 1 2") << "place";
    EXPECT_EQ(column("DataGrid1", 3), "3 4 2 5") << "bib";
    EXPECT_EQ(window_->said(), "");

    sql("UPDATE master SET categoria='JUNIOR' WHERE dorsal=4");
    race_->notify(common::Change::riders);
    test::waitUntil([&] { return column("DataGrid1", 3) == "3 2 5"; });
    EXPECT_TRUE(window_->said().contains(text::timedInNoRace.with("4"))) << window_->said().toStdString();
}

TEST_F(TimeTrialWindow, GoesOnAtTheSamePointWhenSomebodyHadToBeRegistered)
{
    showRunning(2);
    hour_.pass(10min);
    test::choose(*window_, "Command32", nameOfPoint(1));
    const auto pointBehind = [this](const QString& way) {
        command(way);
        show();
        return test::control<QComboBox>(*window_, "Command32").currentText();
    };
    EXPECT_EQ(pointBehind("Command11"), nameOfPoint(1));
    typeOn("2\n");
    EXPECT_EQ(storedOf(2, "tempsInter1,tempsArribada"), "00:10:00:000|");
    EXPECT_EQ(pointBehind("Command6"), nameOfPoint(0));
}

TEST_F(TimeTrialWindow, EachRunOfADownhillHasItsOwnClockAndList)
{
    makeDownhill(2);
    begin();
    show();
    click(*window_, "Command8");
    hour_.pass(190007ms);
    typeOn("2\n");

    command("menu(1)");
    click(test::opened("Frame23"), "Command43(0)");
    test::opened("Frame2");
    typeOn("1200\n000030");
    finishWith(test::opened("Frame2"), "Command9(1)");
    EXPECT_EQ(window_->said(), QString(text::startTimesAreMissing));
    finishWith(openStartData(), "Command9(0)");
    test::waitUntil([&] { return column("MSFlexGrid1", 5) == "00:00:00:000 00:00:30:000"; });
    EXPECT_EQ(window_->said(), QString());
    EXPECT_EQ(textOf("Label2(0)"), "00:00:00");
    EXPECT_EQ(rowsOf("DataGrid1"), 0);

    click(*window_, "Option4(1)");
    EXPECT_EQ(column("DataGrid1", 6), "03:10:007");
    command("menu(0)");
    EXPECT_EQ(textOf("Label2(0)"), "00:03:10");

    // Something is put right in the first run, and "Continuar" is what leads on in other windows.
    sql("UPDATE master SET tempsArribada2='00:05:00:000' WHERE dorsal=1");
    command("menu(1)");
    clerk_.answers(text::cuidadoContinuesCrearasNou2Serie, Answer::cancel);
    click(test::opened("Frame23"), "Command43(0)");
    EXPECT_EQ(storedOf(1, "tempsArribada2"), "00:05:00:000");
}

TEST_F(TimeTrialWindow, TheRacesFolderFollowsADeletedArrivalAndAWithdrawal)
{
    showRunning(4);
    hour_.pass(20min);
    typeOn("4\n3\n");
    const auto lastAndNext = [&] {
        QCoreApplication::processEvents();
        return platform::linesIn(race_->file("ultimo en llegar.dat")).join(u'/').simplified();
    };
    EXPECT_EQ(lastAndNext(), "4 / 3 / 2/ 1");
    sql("UPDATE master SET retirat='R' WHERE dorsal=2");
    EXPECT_EQ(lastAndNext(), "4 / 3 / 1/ 0");
    esborraArribada(*trial_, *trial_->starting(3));
    EXPECT_EQ(lastAndNext(), "0 / 4 / 3/ 1");
}

TEST_F(TimeTrialWindow, AFinishThatWasTooEarlyForTheKilometresCountsWhenTheyHaveBeenPutRight)
{
    makeRace(2);
    begin();
    ChipTimes(*trial_, *timekeeper_, false).take({{{}, {}, 2, at("00:04:00"), false}});
    EXPECT_EQ(storedOf(2, "temps"), "");
    race_->changeRecord([](common::RegistreCursa& record) { record.grup(1).km = 2; });
    show();
    test::waitUntil([&] { return window_->said() == text::otherArrivalWithStart.with(2); });
    EXPECT_EQ(storedOf(2, "temps"), "00:04:00");

    race_->changeRecord([](common::RegistreCursa& record) { record.grup(1).km = 20; }); // by a second computer
    race_->notify(common::Change::settings);
    test::waitUntil([&] { return storedOf(2, "temps").isEmpty(); });
}

TEST_F(TimeTrialWindow, WhatWasRefusedStaysInSightWhenAnotherComputerStores)
{
    makeRace(2);
    begin();
    finish(1, "00:20:00");
    show();
    typeOn("2");
    press(Qt::Key_F1);
    test::runThere(race_->folder(), "UPDATE master SET cognom1='Vilaclara' WHERE dorsal=1");
    race_->lookForForeignChanges();
    test::waitUntil([&] { return column("DataGrid1", 3).contains("Vilaclara"); });
    EXPECT_EQ(window_->said(), QString(text::clockDoesNotRun));
}

TEST_F(TimeTrialWindow, ResultsThatCouldNotBeHandedOnAtLeavingAreMadeUpForLater)
{
    showRunning(2);
    hour_.pass(20min);
    typeOn("2\n");
    sql("CREATE TRIGGER refuse BEFORE UPDATE ON master BEGIN SELECT raise(ABORT,'refused'); END");
    clerk_.reads("refused");
    window_->close();
    window_.reset();
    sql("DROP TRIGGER refuse");
    leaveInterruptedTrial(race_);
    EXPECT_EQ(stored("arribada"), "0 1");
}

TEST_F(TimeTrialWindow, ATimeThatCouldNotBeGivenBeforeLeavingIsHandedOnLater)
{
    showRunning(2);
    sql("CREATE TRIGGER refuse BEFORE UPDATE ON master BEGIN SELECT raise(ABORT,'refused'); END");
    hour_.pass(20min);
    typeOn("2\n");
    window_->close(); // nothing has changed since it was opened, so there is nothing else to hand on
    window_.reset();
    sql("DROP TRIGGER refuse");
    giveInterruptedTimes(race_);
    leaveInterruptedTrial(race_);
    EXPECT_EQ(stored("arribada"), "0 1");
}

TEST_F(TimeTrialWindow, AnAwaitedBibLeavesTheListsWhereTheyAre)
{
    showRunning(2);
    const auto& above = *window_->findChild<ArrivalPanel*>();
    const int height = above.sizeHint().height();
    typeOn("2");
    EXPECT_EQ(above.sizeHint().height(), height);
}

}
