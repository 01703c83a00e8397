#include "road/ui/finish_window.h"

namespace road {

class FinishOfAnEvent : public FinishWindow { };

TEST_F(FinishOfAnEvent, AllRacesAreEnteredTogetherUntilOneIsChosenAndAgainOnceTheyAre)
{
    openEvent(9);
    keys("1\n030000\n2\n030010\n");
    test::click(*window_, "Command5(2)");
    test::click(*window_, "Command5(0)");
    openWindow(); // behind the registrations
    keys("4\n030020\n5\n030030\n");
    EXPECT_EQ(stored(), "1 00:00, 2 00:10, 4 00:20, 5 00:30");
}

TEST_F(FinishOfAnEvent, TheListOfAWholeEventKeepsItsOrderWhileOneRaceIsLookedAt)
{
    openEvent(15);
    const auto bibs = [this] {
        QStringList all;
        const QAbstractItemModel& rows = *grid("DataGrid1").model();
        for (int row = 0; row < rows.rowCount(); ++row)
            all << rows.index(row, 4).data().toString();
        return all.join(u' ');
    };
    test::click(*window_, "Command5(2)");
    keys("2\n030000\n");
    test::click(*window_, "Command5(1)");
    keys("1\n030000\n");
    test::click(*window_, "Command5(0)");
    EXPECT_EQ(bibs(), "1 2") << "entered race by race";
    keys("5\n030010\n4\n030010\n8\n030020\n");
    test::click(*window_, "Command5(1)");
    EXPECT_EQ(bibs(), "1 4");
    keys("7\n030030\n");
    test::click(*window_, "Command5(0)");
    keys("11\n030040\n");
    EXPECT_EQ(bibs(), "1 2 5 4 8 7 11");
}

TEST_F(FinishOfAnEvent, AnEventThatAnotherComputerDividesOtherwiseIsEnteredRaceByRaceAsItIsNow)
{
    openEvent(9);
    test::click(*window_, "Command5(2)");
    common::Race other(installation(), race_->folder());
    const auto dividesInto = [&](const QStringList& categories) {
        other.changeRecord([&](common::RegistreCursa& record) {
            record.numGrups = int(categories.size());
            for (int number = 1; number <= 3; ++number)
                record.grup(number).categories = categories.value(number - 1);
        });
        race_->lookForForeignChanges();
    };
    dividesInto({"'ELITE')", "'SUB23','SUB21')"});
    keys("3\n032726\n");
    EXPECT_EQ(stored(), "3 27:26");
    dividesInto({"'SUB21')", "'ELITE')", "'SUB23')"});
    keys("6\n032727\n1\n032728\n");
    EXPECT_EQ(stored(), "3 27:26, 6 27:27") << "the window has followed its riders to race 1";
    test::click(*window_, "Command5(3)");
    keys("2\n032728\n");
    dividesInto({});
    keys("1\n032729\n");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE retirat=''"), 4);
}

TEST_F(FinishOfAnEvent, TheNextRaceIsEnteredWithoutTimesTooAndWhatWasRefusedStaysNamed)
{
    openEvent(9);
    test::click(*window_, "Command5(1)");
    test::click(*window_, "Option3(1)");
    keys("1\n88\n2\n");
    EXPECT_TRUE(window_->said().contains("88") && window_->said().contains("El dorsal 2 "));
    test::click(*window_, "Command5(2)");
    keys("2\n5\n");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE retirat=''"), 3);
    EXPECT_TRUE(window_->said().contains("88"));
    EXPECT_FALSE(window_->said().contains("El dorsal 2 ")) << "he has been entered in his race";
}

TEST_F(FinishOfAnEvent, EachRaceOfATimedEventAsksForItsWinnersTimeWhateverTheBunchBeforeWasSpared)
{
    openEvent(9);
    test::click(*window_, "Command5(1)");
    keys("1\n032726\n");
    test::click(*window_, "Option3(1)");
    keys("4\n");
    test::click(*window_, "Command5(2)");
    keys("2\n032800\n");
    EXPECT_EQ(stored(), "1 27:26, 2 28:00, 4 27:26");
}

TEST_F(FinishOfAnEvent, ARaceBehindAnEliminationAsksForTimes)
{
    open(9, [&](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        record.particioProves = 2;
        record.grup(1).titol = installation().word(Type::eliminacio);
        record.grup(2).titol = installation().word(Type::linea);
    });
    test::click(*window_, "Command5(1)");
    keys("1\n");
    test::click(*window_, "Command5(2)");
    keys("2\n000500\n");
    EXPECT_EQ(stored(), "1 00:00, 2 05:00");
}

TEST_F(FinishOfAnEvent, WithdrawnRidersAreStillEnteredInTheNextRace)
{
    openEvent(9);
    test::click(*window_, "Command5(1)");
    test::click(*window_, "Toolbar1(10)");
    keys("2\n");
    test::click(*window_, "Command5(2)");
    keys("2\n5\n");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE retirat='R' AND dorsal IN (2,5)"), 2);
}

TEST_F(FinishOfAnEvent, APenaltyStaysInSightAndTheChosenRaceIsRemembered)
{
    openEvent(9);
    test::click(*window_, "Command5(2)");
    keys("2\n032726\n");
    test::click(*window_, "Toolbar1(12)");
    keys("000020\n");
    openWindow();
    const QAbstractItemModel& rows = *grid("DataGrid1").model();
    QStringList cells;
    for (int column = 0; column < rows.columnCount(); ++column)
        cells << rows.index(0, column).data().toString();
    EXPECT_TRUE(cells.contains("00:00:20"));
}

TEST_F(FinishOfAnEvent, ATimeLimitIsInForceOnceItsBoxIsLeft)
{
    const struct {
        const char* what;
        std::function<void()> leave;
    } ways[] = {
        {"with Tab", [] { test::press(Qt::Key_Tab); }},
        {"for the list", [&] { clickArrival(0); }},
        {"for a tool", [&] { test::click(*window_, "Toolbar1(6)"); }},
        {"for the next race", [&] { test::click(*window_, "Command5(2)"); }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.what);
        openEvent(9);
        test::click(*window_, "Command5(2)");
        test::type(*window_, "Text3(1)", "20\n");
        test::click(*window_, "Command5(1)");
        keys("4\n030000\n7\n032000\n");
        test::type(*window_, "Text3(1)", "5");
        way.leave();
        EXPECT_EQ(stored(), "4 00:00") << "7 is outside the limit";
        test::click(*window_, "Command5(2)");
        EXPECT_EQ(typed("Text3(1)"), "20");
    }
}

TEST_F(FinishOfAnEvent, AnEnterInTheViewOfAllRacesLeavesEachTheTimeLimitOfItsOwn)
{
    openEvent(9);
    test::click(*window_, "Command5(2)");
    test::type(*window_, "Text3(1)", "20\n");
    test::click(*window_, "Command5(0)");
    test::type(*window_, "Text3(1)", "\n");
    test::click(*window_, "Command5(2)");
    EXPECT_EQ(typed("Text3(1)"), "20");
}

}
