#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

namespace timetrial {

class CorrectedTimes : public TrialWindow {
protected:
    /// Opened once these keys were typed, twenty minutes after the start.
    QWidget& correctionBehind(const QString& keys)
    {
        showRunning(2);
        hour_.pass(20min);
        typeOn(keys);
        command("submodif(1)");
        return test::opened("Frame6");
    }
};

TEST_F(CorrectedTimes, AnEmptiedArrivalIsADeletionThatAsksFirst)
{
    QWidget& dialog = correctionBehind("2\n");
    EXPECT_EQ(test::control<QLabel>(dialog, "Label12(3)").text(), "49,2 Kms/h");
    type(dialog, "Text5(0)", "00000500");
    test::control<QLineEdit>(dialog, "Text5(1)").clear();
    clerk_.answers(text::deleteArrivalOf, Answer::cancel);
    click(dialog, "Command14(0)");
    EXPECT_EQ(storedOf(2, "tempsSortida,temps"), "00:00:00:000|00:20:00");

    clerk_.answers(text::deleteArrivalOf, Answer::ok);
    finishWith(dialog, "Command14(0)");
    EXPECT_EQ(storedOf(2, "tempsSortida,temps,retirat"), "00:00:05:000||A");
}

TEST_F(CorrectedTimes, WhoLosesHisTimeIsNotNamedAgainForASlipBeforeIt)
{
    QWidget& dialog = correctionBehind("2\t0019\n00190000\n"); // half a time first
    test::control<QLineEdit>(dialog, "Text5(1)").clear();
    clerk_.answers(text::deleteArrivalOf, Answer::ok);
    finishWith(dialog, "Command14(0)");
    EXPECT_EQ(storedOf(2, "temps"), "");
    EXPECT_EQ(window_->said(), "");
}

TEST_F(CorrectedTimes, TheSpeedIsThatOverTheKilometresOfTheRidersRace)
{
    makeRace(2, Type::contrarrellotgeIndividual, [](common::RegistreCursa& record) {
        record.numGrups = 2;
        record.grup(1).categories = "'ELITE')";
        record.grup(2) = {.categories = "'CADET')", .km = 10};
    });
    sql("UPDATE master SET categoria='CADET' WHERE dorsal=2");
    begin();
    show();
    click(*window_, "Command8");
    hour_.pass(20min);
    typeOn("2\n");
    command("submodif(1)");
    EXPECT_EQ(test::control<QLabel>(test::opened("Frame6"), "Label12(3)").text(), "30 Kms/h");
}

TEST_F(CorrectedTimes, ATimeTypedBehindACorrectionIsNotThatOfTheCorrectedRider)
{
    QWidget& dialog = correctionBehind("2");
    type(dialog, "Text5(0)", "00000500");
    finishWith(dialog, "Command14(0)");
    EXPECT_EQ(test::control<QLineEdit>(*window_, "Text3").text(), "");
    typeOn("00190000\n");
    EXPECT_EQ(storedOf(2, "tempsSortida,temps"), "00:00:05:000|");
}

TEST_F(CorrectedTimes, WhoIsTypedBehindTheLastBoxOfACorrectionGetsHisTime)
{
    showRunning(3);
    hour_.pass(20min);
    typeOn("2\n1"); // who is awaited meanwhile
    grid("MSFlexGrid1").goTo(1);
    command("submodif(1)");
    QWidget& dialog = test::opened("Frame6");
    type(dialog, "Text5(0)", "00000500\n00195900\n");
    hour_.pass(1min);
    typeOn("3");
    test::opened("FormRavod");
    typeOn("\n");
    EXPECT_EQ(storedOf(2, "tempsSortida,temps"), "00:00:05:000|00:19:54");
    EXPECT_EQ(storedOf(3, "temps"), "00:21:00");
}

TEST_F(CorrectedTimes, BehindACorrectionTheNextBibGoesOnWithNothingThatWasBegunBefore)
{
    showRunning(12);
    hour_.pass(20min);
    typeOn("12\n");
    for (const bool isClosedFirst : {false, true}) {
        typeOn("1\t0018"); // half a time
        clickStarter(Qt::RightButton);
        closeMenu();
        command("submodif(1)");
        type(test::opened("Frame6"), "Text5(1)", "00195900\n");
        if (isClosedFirst) {
            press(Qt::Key_Return);
            test::opened("FormRavod");
        }
        typeOn(isClosedFirst ? "3" : "2");
        test::opened("FormRavod");
        typeOn("\n");
    }
    EXPECT_EQ(column("MSFlexGrid2", 1), "12 2 3");
}

TEST_F(CorrectedTimes, BehindAnotherCommandATypedTimeStillIsThatOfItsRider)
{
    showRunning(6);
    hour_.pass(20min);
    typeOn("4\n6\t00190000");
    clickStarter(Qt::RightButton, 2);
    closeMenu();
    command("submodif(1)");
    finishWith(test::opened("Frame6"), "Command14(0)");
    typeOn("\n");
    EXPECT_EQ(storedOf(6, "temps"), "00:19:00");
}

TEST_F(CorrectedTimes, WhoIsTypedForTheMenuWhileAnotherIsAwaitedIsNotTheNextToCross)
{
    showRunning(14);
    hour_.pass(20min);
    typeOn("14\n");
    clickStarter(Qt::LeftButton, 3);
    typeOn("14");
    clickStarter(Qt::RightButton);
    closeMenu();
    command("submodif(1)");
    finishWith(test::opened("Frame6"), "Command14(0)");
    hour_.pass(1min);
    press(Qt::Key_F1);
    EXPECT_EQ(column("MSFlexGrid2", 1), "14 11");
}

TEST_F(CorrectedTimes, WhoIsTypedBehindARefusedCorrectionGetsHisTimeToo)
{
    QWidget& dialog = correctionBehind("2\n");
    type(dialog, "Text5(1)", "001959\n1\n"); // too short
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(stored("temps"), "00:19:00 00:20:00");
}

}
