#include "platform/texts.h"
#include "screens/texts.h"
#include "support/killed.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

namespace timetrial {

class TakenTimes : public TrialWindow { };

TEST_F(TakenTimes, KeysTakeNothingWhileTheClockStands)
{
    showDrawn(2);
    typeOn("2");
    press(Qt::Key_F1);
    EXPECT_EQ(window_->said(), QString(text::clockDoesNotRun));
    typeOn("\n");
    EXPECT_EQ(focus(), "Text4");
    typeOn("0020\n");
    EXPECT_EQ(window_->said(), text::timeIsIncomplete.with("hh:mm:ss:cc"));
    press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), QString()) << "with the time that was refused";
    typeOn("2\n0020\n1");
    press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), text::bibGotNoTime.with(2)) << "only the next bib was wrong";
    typeOn("2\n00200050\n");
    EXPECT_EQ(storedOf(2, "temps,centesimes"), "00:20:00|500");

    EXPECT_EQ(rowsOf("MSFlexGrid2"), 0);
}

TEST_F(TakenTimes, KeysTypedOnAfterARefusalReachNoOtherRider)
{
    showDrawn(30);
    typeOn("77\n00300000\n" // no such bib, and its time begins like bib 30
           "29\n00310000\n");
    EXPECT_EQ(window_->said(), text::bibNotInStartOrder.with("77 (00:30:00:00)")) << "still, for whoever looks up now";
    press(Qt::Key_F1);
    EXPECT_EQ(window_->said(), text::clockDoesNotRun + u'\n' + text::bibNotInStartOrder.with("77 (00:30:00:00)"));
    typeOn("28\n0032\n" // half a time
           "27\n00330000\n"
           "26\n25\n00340000\n" // nobody took the time of 26
           "24\n78\n00350000\n");
    EXPECT_EQ(stored("dorsal,tempsArribada", "master WHERE temps<>'' ORDER BY dorsal"),
        "25|00:34:00:000 27|00:33:00:000 29|00:31:00:000");
    EXPECT_EQ(window_->said(),
        text::bibGotNoTime.with("28, 26, 24") + u'\n'
            + text::bibNotInStartOrder.with("77 (00:30:00:00), 78 (00:35:00:00)"));
}

TEST_F(TakenTimes, ATimeEnteredBeforeItsLastFigureDoesNotGetThatOfTheNextRider)
{
    showDrawn(30);
    typeOn("29\n0030000\n0" // the last figure comes behind its Enter
           "24\n00310000\n"
           "27\n00330000\n");
    EXPECT_EQ(stored("dorsal,tempsArribada", "master WHERE temps<>''"), "27|00:33:00:000");
    EXPECT_EQ(window_->said(), text::rideNeedsBib.with("00:31:00:00") + u'\n' + text::bibGotNoTime.with(29));

    click(*window_, "Command8");
    hour_.pass(40min);
    typeOn("22\t0039000\n0" // the same while the clock runs
           "21\n20\n");
    EXPECT_EQ(column("MSFlexGrid2", 1), "0 20");
}

TEST_F(TakenTimes, WhoeverCrossesBehindARefusedTimeIsTimedAndWhoHasNoneStaysNamed)
{
    showRunning(12);
    hour_.pass(20min);
    const struct {
        const char* keys;
        const char* captured;
    } cases[] = {{"\n", "0"}, {"2\n", "2"}, {"2\n", "2"}, {"147\n", "147"}};
    QStringList captured;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.keys);
        hour_.pass(1s);
        typeOn(QString("3\t002345\n") + c.keys); // too short
        captured << c.captured;
        EXPECT_EQ(column("MSFlexGrid2", 1), captured.join(u' '));
        EXPECT_TRUE(window_->said().contains(text::bibGotNoTime.with(3)));
    }
    typeOn("4\t0023\n");
    press(Qt::Key_F1);
    EXPECT_EQ(column("MSFlexGrid2", 1), "0 2 2 147 0") << "somebody else's";
    typeOn("00190000\n");
    EXPECT_EQ(storedOf(4, "tempsArribada"), "00:19:00:000") << "typed again where it was refused";

    press(Qt::Key_Escape);
    typeOn("\t00185000\n5\n");
    EXPECT_EQ(storedOf(5, "tempsArribada"), "00:20:04:000");
    EXPECT_EQ(window_->said(), text::rideNeedsBib.with("00:18:50:00"));
    typeOn("6\t00185000\n");
    EXPECT_EQ(window_->said(), "");

    command("Command34(1)");
    typeOn("7\n8\n9\n");
    EXPECT_EQ(window_->said(), text::bibGotNoTime.with("7, 8")) << "times are typed while the display stands";
}

TEST_F(TakenTimes, BehindAWrongBibWithItsTimeTheNextKeysAreABib)
{
    showRunning(2);
    hour_.pass(20min);
    for (const char* const bib : {"77", "2"}) {
        typeOn(bib);
        press(Qt::Key_Tab);
        typeOn("00190000\n");
        EXPECT_EQ(window_->said().contains("77 (00:19:00:00)"), QLatin1String(bib) == "77");
    }
    EXPECT_EQ(storedOf(2, "tempsArribada"), "00:19:00:000");

    typeOn("2");
    press(Qt::Key_Tab);
    typeOn("0019100\n"); // a figure is missing
    typeOn("1");
    press(Qt::Key_Tab);
    typeOn("00195000\n");
    EXPECT_EQ(storedOf(1, "tempsArribada"), "00:19:50:000");
}

TEST_F(TakenTimes, ATimeThatIsLeftWithTabIsEntered)
{
    showDrawn(30);
    const auto arrived = [this] { return stored("dorsal", "master WHERE temps<>'' ORDER BY tempsArribada"); };
    typeOn("24\n00200000\t"
           "17\n002100\t" // too short
           "12\n00220000\t");
    EXPECT_EQ(arrived(), "24 12");
    EXPECT_EQ(window_->said(), text::bibGotNoTime.with(17));

    click(*window_, "Command8");
    hour_.pass(30min);
    typeOn("5\t00290000\t6\n");
    EXPECT_EQ(arrived(), "24 12 5 6");
}

TEST_F(TakenTimes, ATabTooManyLeavesTheBibThatWasTyped)
{
    showRunning(4);
    hour_.pass(20min);
    typeOn("2");
    press(Qt::Key_Tab);
    typeOn("00190000\n3");
    press(Qt::Key_Tab);
    press(Qt::Key_Tab);
    EXPECT_EQ(test::control<QLineEdit>(*window_, "Text3").text(), "3");
}

TEST_F(TakenTimes, ABibThatIsTypedOverATimeDoesNotGoOnWithTheOneBefore)
{
    showRunning(12);
    hour_.pass(20min);
    typeOn("1\t0018");
    press(Qt::Key_A, Qt::ControlModifier);
    typeOn("2\n"
           "1\t00180000" // a whole one, which the next figure replaces
           "2\n");
    EXPECT_EQ(column("MSFlexGrid2", 1), "2 2");
}

TEST_F(TakenTimes, ABibIsTypedAnewWheneverTheKeysComeBack)
{
    showDrawn(30);
    click(*window_, "Command8");
    hour_.pass(1h);
    typeOn("12\n");
    const auto arrived = [this] { return stored("dorsal", "master WHERE temps<>'' ORDER BY tempsArribada"); };

    typeOn("1");
    grid("MSFlexGrid2").editCell(0, 1);
    typeOn("13\n");
    hour_.pass(1s);
    typeOn("2\n");
    EXPECT_EQ(arrived(), "13 2") << "not 12";

    grid("MSFlexGrid1").setFocus();
    hour_.pass(1s);
    typeOn("11\n");
    EXPECT_EQ(arrived(), "13 2 11") << "typed in the start list";

    test::find(*window_, "Text4")->setFocus();
    clerk_.answers(text::deleteArrivalOf, Answer::ok);
    command("submodif2(1)");
    hour_.pass(1s);
    typeOn("14\n");
    EXPECT_EQ(arrived(), "13 2 14") << "typed after a command";

    platform::Grid& starts = grid("MSFlexGrid1");
    starts.scrollTo(starts.model()->index(20, 0));
    QTest::mouseClick(starts.viewport(), Qt::LeftButton, {}, starts.visualRect(starts.model()->index(20, 0)).center());
    ASSERT_TRUE(test::find(*window_, "Text4")->hasFocus());
    hour_.pass(1s);
    typeOn("15\n");
    EXPECT_EQ(arrived(), "13 2 14 15") << "typed after a click on a rider";
}

TEST_F(TakenTimes, ABibGoesOnWhateverWasTouchedBetweenItsFigures)
{
    showRunning(30);
    hour_.pass(1h);
    auto& bib = test::control<QLineEdit>(*window_, "Text3");
    platform::Grid& starts = grid("MSFlexGrid1");
    const struct {
        const char* what;
        std::function<void()> touched;
    } cases[] = {
        {"the bib box", [&] { QTest::mouseClick(&bib, Qt::LeftButton); }},
        {"a rider in the start list",
            [&] {
                const QPoint row = starts.visualRect(starts.model()->index(4, 0)).center();
                QTest::mouseClick(starts.viewport(), Qt::LeftButton, {}, row);
            }},
        {"the menu bar", [&] { window_->menuBar()->setFocus(Qt::MenuBarFocusReason); }},
        {"the Tab key", [&] { press(Qt::Key_Tab); }},
    };
    QString expected;
    for (int next = 1; const auto& c : cases) {
        SCOPED_TRACE(c.what);
        hour_.pass(1s);
        typeOn("1");
        c.touched();
        typeOn(QString("%1\n").arg(next));
        expected += QString("1%1 ").arg(next++);
        EXPECT_EQ(stored("dorsal", "master WHERE temps<>'' ORDER BY tempsArribada"), expected.trimmed());
    }
}

TEST_F(TakenTimes, AMenuEntryDoesNotTakeTheKeysFromAnAwaitedTime)
{
    showDrawn(30);
    typeOn("17\n");
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::cancel);
    command("Command25(1)");
    typeOn("00200050\n");
    EXPECT_EQ(storedOf(17, "tempsArribada"), "00:20:00:500");

    typeOn("00:21:00:00\n");
    EXPECT_EQ(window_->said(), text::noNumber.with("00:21:00:"));
    typeOn("18\n00220050\n");
    EXPECT_EQ(storedOf(18, "tempsArribada"), "00:22:00:500");
}

TEST_F(TakenTimes, WhoWasTypedToDeleteHisArrivalDoesNotGetTheNextOne)
{
    showRunning(2);
    hour_.pass(20min);
    typeOn("2\n2");
    clerk_.answers(text::deleteArrivalOf, Answer::ok);
    command("submodif2(1)");
    press(Qt::Key_Return);
    EXPECT_EQ(storedOf(2, "temps"), "");
    EXPECT_EQ(rowsOf("MSFlexGrid2"), 2);
}

TEST_F(TakenTimes, ATimeOfDayCanBeTypedWhileTheClockShowsOne)
{
    showRunning(12);
    hour_.pass(11h);
    typeOn("12");
    press(Qt::Key_Tab);
    typeOn("11003050\n");
    EXPECT_EQ(storedOf(12, "tempsArribada"), "11:00:30:500");
    typeOn("1");
    press(Qt::Key_Tab);
    typeOn("1\n");
    EXPECT_EQ(stored("dorsal", "master WHERE temps<>'' ORDER BY dorsal"), "11 12") << "a slip between the figures";
}

TEST_F(TakenTimes, WhoseTimeWasReplacedStaysNamedWhileOthersAreTyped)
{
    showRunning(5);
    hour_.pass(1h);
    typeOn("3\n");
    hour_.pass(1s);
    typeOn("3\n4\n5\n");
    EXPECT_EQ(window_->said(), text::arrivalWasReplaced.with(3, "01:00:00:00"));
}

TEST_F(TakenTimes, SpaceGetsReadyAndF1WorksInASideWindow)
{
    showRunning(3);
    hour_.pass(20min);
    typeOn("3 ");
    EXPECT_EQ(focus(), "Command10");
    hour_.pass(1239ms);
    typeOn(" ");
    EXPECT_EQ(storedOf(3, "tempsArribada"), "00:20:01:230");

    typeOn("147\n");
    EXPECT_EQ(window_->said(), text::timeOfUnknownBibStays.with(147));
    hour_.pass(20ms);
    typeOn("3\n");
    EXPECT_EQ(window_->said(),
        text::arrivalWasReplaced.with(3, "00:20:01:23") + u'\n' + text::timeOfUnknownBibStays.with(147));

    typeOn("2");
    command("Command3");
    test::opened("Frame2");
    hour_.setHour(QTime(3, 0));
    press(Qt::Key_F1);
    EXPECT_EQ(storedOf(2, "temps"), "00:19:01");
}

TEST_F(TakenTimes, AKeyThatWaitedForTheDiskGivesTheTimeAtWhichItWasPressed)
{
    showRunning(3);
    hour_.pass(20min);
    const auto enter = [&](int dorsal, quint64 stamp) {
        type(*window_, "Text3", QString::number(dorsal));
        QKeyEvent key(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        key.setTimestamp(stamp);
        QApplication::sendEvent(test::find(*window_, "Text3"), &key);
    };
    enter(3, 5000);
    hour_.pass(3s);
    enter(2, 6000);
    EXPECT_EQ(stored("tempsArribada"), " 00:20:01:000 00:20:00:000");
}

TEST_F(TakenTimes, TimesThatTheDiskRefusesWaitEachWithItsBibAndGoInByThemselves)
{
    showRunning(3);
    hour_.pass(20min);
    {
        const test::FullDisk full(0);
        typeOn("3\n");
        hour_.pass(1min);
        typeOn("2\n");
        EXPECT_TRUE(window_->said().contains("3, 2"));
        EXPECT_EQ(textOf("Text3"), "");
    }
    test::waitUntil([&] { return window_->said() == text::waitingTimesAreIn.with("3, 2"); });
    EXPECT_EQ(stored("tempsArribada"), " 00:21:00:000 00:20:00:000");
}

TEST_F(TakenTimes, ATypedTimeThatTheDiskRefusesIsSaidUntilItIsIn)
{
    showRunning(3);
    hour_.pass(20min);
    const QString refused = text::bibGotNoTime.with(2);
    {
        const test::FullDisk full(0);
        typeOn("3\n2\t00190000\n");
        EXPECT_TRUE(window_->said().contains(refused));
    }
    test::waitUntil([&] { return window_->said().contains(text::waitingTimesAreIn.with(3)); });
    EXPECT_TRUE(window_->said().contains(refused)) << "only the other one went in by itself";
    typeOn("\n");
    EXPECT_FALSE(window_->said().contains(refused));
    EXPECT_EQ(stored("tempsArribada"), " 00:19:00:000 00:20:00:000");
}

TEST_F(TakenTimes, BehindATypedTimeThatTheDiskRefusesTheNextBibDoesNotGoOnWithItsBib)
{
    const struct {
        bool runs;
        const char* typed;
        const char* arrival;
    } cases[] = {
        {false, "6\n00210000\n", "6|00:21:00:000"},
        {false, "\n", "2|00:20:00:500"}, // tried again
        {true, "6\n", "6|00:40:00:000"},
        {true, "6\t00210000\n", "6|00:21:00:000"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        c.runs ? showRunning(30) : showDrawn(30);
        hour_.pass(40min);
        {
            const test::FullDisk full(0);
            typeOn("2\t00200050\n");
        }
        typeOn(c.typed);
        EXPECT_EQ(stored("dorsal,tempsArribada", "master WHERE tempsArribada<>''"), c.arrival);
        EXPECT_EQ(window_->said().contains(text::bibGotNoTime.with(2)), *c.typed == '6');
    }
}

}
