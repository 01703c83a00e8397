#include "racedata/entries/find_rider.h"
#include "racedata/entries/registration.h"
#include "racedata/masters/masters.h"
#include "road/texts.h"
#include "road/ui/finish_window.h"
#include "support/desk/clerk.h"

namespace road {

class ModesOfTheFinish : public FinishWindow { };

TEST_F(ModesOfTheFinish, AModeWorksOnTheRowThatWasReachedLastThoughItWasPressedFirst)
{
    const struct {
        const char* tool;
        const char* typed;
        const char* column;
        const char* expected;
    } modes[] = {
        {"Toolbar1(6)", "5\n032728\n", "temps", "4 27:26, 5 27:28, 7 27:30, 9 27:31, 11 27:32"},
        {"Toolbar1(7)", "032729\n", "temps", "4 27:26, 7 27:29, 9 27:31, 11 27:32"},
        {"Toolbar1(11)", "000010\n", "bonifManual", "4 , 7 00:10, 9 , 11 "},
        {"Toolbar1(12)", "000010\n", "penalTemps", "4 , 7 00:10, 9 , 11 "},
    };
    const struct {
        const char* what;
        std::function<void()> reach;
    } ways[] = {
        {"click", [&] { clickArrival(1); }},
        {"double click", [&] { clickArrivalTwice(1); }},
        {"search", [&] { test::type(*window_, "Text4", "7\n"); }},
        {"arrows",
            [&] {
                grid("DataGrid1").setFocus();
                for (const auto key : {Qt::Key_Up, Qt::Key_Up, Qt::Key_Return})
                    test::press(key);
            }},
    };
    for (const auto& mode : modes)
        for (const auto& way : ways) {
            SCOPED_TRACE(std::string(mode.tool) + ' ' + way.what);
            open(20);
            keys("4\n032726\n7\n032730\n9\n032731\n11\n032732\n");
            test::click(*window_, mode.tool);
            way.reach();
            keys(mode.typed);
            EXPECT_EQ(stored(mode.column).toStdString(), mode.expected);
        }
}

TEST_F(ModesOfTheFinish, AForgottenRiderIsPutInWithTheToolbar)
{
    open(20);
    keys("4\n032726\n7\n032730\n9\n032731\n");
    clickArrival(1);
    test::click(*window_, "Toolbar1(6)");
    EXPECT_EQ(focus(), "Text1(0)");
    keys("5\n032728\n");
    EXPECT_EQ(stored(), "4 27:26, 5 27:28, 7 27:30, 9 27:31");

    // And taken out again.
    test::Clerk clerk;
    clerk.answers(text::seraBorratDeArribada, Answer::ok);
    clickArrival(1);
    test::press(Qt::Key_Delete);
    EXPECT_EQ(stored(), "4 27:26, 7 27:30, 9 27:31");
}

TEST_F(ModesOfTheFinish, ABibThatWasBegunIsPutInAtTheRowThatIsReachedMeanwhile)
{
    const struct {
        const char* what;
        std::function<void()> reach;
    } ways[] = {
        {"click", [&] { clickArrival(1); }},
        {"double click", [&] { clickArrivalTwice(1); }},
        {"arrow",
            [&] {
                grid("DataGrid1").setFocus();
                test::press(Qt::Key_Up);
            }},
        {"arrow and Enter",
            [&] {
                grid("DataGrid1").setFocus();
                test::press(Qt::Key_Up);
                test::press(Qt::Key_Return);
            }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.what);
        open(20);
        keys("4\n032726\n7\n032730\n9\n032731\n");
        test::click(*window_, "Toolbar1(6)");
        keys("1");
        way.reach();
        keys("5\n032728\n");
        EXPECT_EQ(stored(), "4 27:26, 15 27:28, 7 27:30, 9 27:31");
    }
}

TEST_F(ModesOfTheFinish, ARiderIsEditedByADoubleClickAndChosenByOne)
{
    open(20);
    keys("4\n032726\n7\n032730\n9\n032731\n");
    const auto edited = [] {
        QWidget& registration = test::opened("FormEntradaDades");
        const QString dorsal = test::control<QLineEdit>(registration, "Texto(0)").text();
        registration.close();
        return dorsal;
    };
    test::click(*window_, "Toolbar1(4)");
    EXPECT_EQ(edited(), "9");
    clickArrival(0);
    EXPECT_TRUE(std::ranges::none_of(QApplication::topLevelWidgets(),
        [](const QWidget* each) { return each->isVisible() && each->objectName() == "FormEntradaDades"; }));
    clickArrivalTwice(1);
    EXPECT_EQ(edited(), "7");
}

TEST_F(ModesOfTheFinish, WhoComesInWhileARiderIsComparedWithTheMasterIsEnteredBehindIt)
{
    open(20);
    keys("4\n032726\n");
    racedata::Masters(installation()).store([&](platform::Transaction& transaction) {
        racedata::Rider holder = racedata::ridersWithBib(race_->database(), "master", 4).at(0);
        holder.club = "C.C. MAS";
        racedata::afegeixCorredor(transaction, racedata::principalMaster, holder);
    });
    test::click(*window_, "Toolbar1(4)");
    test::click(test::opened("FormEntradaDades"), "botoValidarDades");
    QWidget& comparison = test::opened("taulaPresentacio");
    test::typeOn("7\n032730\n9");
    EXPECT_TRUE(comparison.isVisible());
    test::click(comparison, "Command2");
    test::waitUntil([&] { return stored() == "4 27:26, 7 27:30"; });
    EXPECT_EQ(stored(), "4 27:26, 7 27:30");
    EXPECT_EQ(typed("Text1(0)"), "9");
}

TEST_F(ModesOfTheFinish, EachClickedRiderIsDeletedUntilTheModeEnds)
{
    open(20);
    keys("4\n032726\n7\n032730\n9\n032731\n11\n032732\n");
    test::Clerk clerk;
    for (int times = 0; times < 2; ++times)
        clerk.answers(text::seraBorratDeArribada, Answer::ok);
    clickArrival(1);
    test::click(*window_, "Toolbar1(5)");
    clickArrival(1);
    EXPECT_EQ(stored(), "4 27:26, 11 27:32");
    test::click(*window_, "Toolbar1(5)");
    clickArrival(1);
    EXPECT_EQ(stored(), "4 27:26, 11 27:32");
}

TEST_F(ModesOfTheFinish, EachClickedRiderGetsTheLapsThatAreTyped)
{
    open(20, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
    keys("4\n1\n032726\n7\n1\n032730\n");
    clickArrival(0);
    test::click(*window_, "Toolbar1(8)");
    keys("2\n"); // though somebody carries that bib
    clickArrival(1);
    keys("0\n");
    EXPECT_EQ(race_->database().number("SELECT voltes FROM master WHERE dorsal=4"), 2);
    EXPECT_EQ(race_->database().number("SELECT voltes FROM master WHERE dorsal=7"), 0);
    EXPECT_TRUE(test::find(*window_, "mode")->isVisible());
}

TEST_F(ModesOfTheFinish, EachClickedRiderGetsTheSecondsThatAreTypedThoughSomebodyCarriesThatBib)
{
    open(20);
    keys("4\n032726\n7\n032730\n9\n032731\n");
    test::click(*window_, "Toolbar1(12)");
    clickArrival(0);
    keys("7\n");
    clickArrivalTwice(1);
    keys("9\n");
    clickArrival(0);
    keys("4\n"); // instead of 7
    clickArrival(2);
    test::click(*window_, "Toolbar1(12)");
    EXPECT_EQ(stored("penalTemps"), "4 00:04, 7 00:09, 9 ");
    EXPECT_FALSE(window_->said().contains(text::secondsNotGiven.with(9))) << "he was only looked at";
}

TEST_F(ModesOfTheFinish, EachClickedRiderIsTiedByOneClickOrTwo)
{
    open(20);
    keys("4\n032726\n7\n032726\n9\n032726\n11\n032726\n");
    const auto tied = [this] {
        QStringList bibs;
        race_->database().each("SELECT dorsal FROM master WHERE exequoArr='*' ORDER BY dorsal", {},
            [&](const platform::Row& row) { bibs << row.text(0); });
        return bibs.join(u' ');
    };
    clickArrival(0);
    test::click(*window_, "Toolbar1(9)");
    clickArrival(1);
    clickArrivalTwice(2);
    EXPECT_EQ(tied(), "4 7 9");
    clickArrivalTwice(1);
    EXPECT_EQ(window_->said(), text::partsTheTied.with(7, "4", "9"));
    clickArrivalTwice(1);
    EXPECT_EQ(tied(), "4 7 9");
    clickArrival(2);
    EXPECT_EQ(tied(), "4 7") << "a mistake";
    test::click(*window_, "Toolbar1(9)");
    clickArrivalTwice(3);
    EXPECT_EQ(tied(), "4 7") << "the mode has ended";
}

TEST_F(ModesOfTheFinish, TwoTimesWithoutEnterBetweenThemAreNobodysWhereOneRiderAfterTheOtherIsCorrected)
{
    open(20);
    keys("4\n030010\n7\n030020\n9\n030030\n5\n030040\n");
    clickArrival(0);
    test::click(*window_, "Toolbar1(7)");
    keys("030011\n030021030031\n");
    EXPECT_EQ(stored(), "4 00:11, 7 00:20, 9 00:30, 5 00:40");
    EXPECT_EQ(typed("Text1(0)"), "7");
    EXPECT_TRUE(window_->said().contains("03:00:21 03:00:31")) << window_->said().toStdString();
    keys("030070030021\n"); // the first one is no time
    EXPECT_EQ(stored(), "4 00:11, 7 00:21, 9 00:30, 5 00:40");
}

TEST_F(ModesOfTheFinish, ADigitInTheListBeginsABibAndEndsTheMode)
{
    open(20);
    keys("4\n032726\n7\n032730\n");
    test::Clerk clerk;
    clerk.answers(text::seraBorratDeArribada, Answer::ok);
    test::click(*window_, "Toolbar1(5)");
    EXPECT_TRUE(test::find(*window_, "mode")->isVisible());
    keys("12\n032731\n");
    EXPECT_FALSE(test::find(*window_, "mode")->isVisible());
    clickArrival(0);
    keys("9\n\n");
    EXPECT_EQ(stored(), "4 27:26, 12 27:31, 9 27:31");
}

TEST_F(ModesOfTheFinish, AClickInTheBoxForBibsEndsACorrection)
{
    open(20);
    keys("4\n032726\n7\n032730\n");
    clickArrival(0);
    test::click(*window_, "Toolbar1(7)");
    EXPECT_EQ(focus(), "Text2");
    test::click(*window_, "Text1(0)");
    test::waitUntil([&] { return typed("Text1(0)").isEmpty(); });
    keys("9\n032731\n");
    EXPECT_EQ(stored(), "4 27:26, 7 27:30, 9 27:31");
}

}
