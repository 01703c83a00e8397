#include "timetrial/ui/form_ravod.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "mtb/texts.h"
#include "platform/ui/grids/grid.h"
#include "road/texts.h"
#include "screens/texts.h"
#include "setup/texts.h"
#include "support/desk/busy_official.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/desk/public_screen.h"
#include "support/devices/cable.h"
#include "support/killed.h"
#include "support/other_computer.h"
#include "timetrial/leaving.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/texts.h"
#include "timetrial/timing/chip_times.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/trial_fixture.h"
#include "timetrial/ui/timing/arrival_panel.h"
#include "track/texts.h"

#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPointer>
#include <QTimer>

namespace timetrial {

namespace {

using namespace std::chrono_literals;
using platform::Answer;
using test::click;
using test::press;
using test::type;
using test::typeOn;

class TimeTrialWindow : public TrialFixture {
protected:
    void show(std::optional<TimedEvent> track = {})
    {
        window_
            = std::make_unique<FormRavod>(race_, platform::Reply<common::NextJob>(), nullptr, std::move(track), hour_);
        test::show(*window_);
    }
    void showRunning(int riders)
    {
        makeRace(riders);
        begin();
        show();
        click(*window_, "Command8");
    }
    /// Opened once these keys were typed, twenty minutes after the start.
    QWidget& correctionBehind(const QString& keys)
    {
        showRunning(2);
        hour_.pass(std::chrono::minutes(20));
        typeOn(keys);
        command("submodif(1)");
        return test::opened("Frame6");
    }
    void TearDown() override { window_.reset(); }

    void command(const QString& name) { test::command(*window_, name); }
    /// Presses a button of a side window, and waits until it has closed and the keys are back.
    void finishWith(QWidget& dialog, const QString& button)
    {
        const QPointer<QWidget> closing = &dialog;
        click(dialog, button);
        test::waitUntil([&] { return !closing || !closing->isVisible(); });
        test::opened("FormRavod");
    }
    void connectTimy()
    {
        click(*window_, "Option12");
        QWidget& dialog = test::opened("Frame26");
        test::control<QComboBox>(dialog, "Combo2").setCurrentIndex(2);
        click(dialog, "Option10(0)");
        finishWith(dialog, "Command45");
    }

    platform::Grid& grid(const QString& name) { return test::control<platform::Grid>(*window_, name); }
    int rowsOf(const QString& name) { return grid(name).model()->rowCount(); }
    QString column(const QString& name, int index)
    {
        QStringList cells;
        for (int row = 0; row < rowsOf(name); ++row)
            cells << grid(name).model()->index(row, index).data().toString();
        return cells.join(u' ');
    }
    QString textOf(const QString& name) { return test::find(*window_, name)->property("text").toString(); }
    QString focus() const { return QApplication::focusWidget()->objectName(); }

    test::Clerk clerk_;
    std::unique_ptr<FormRavod> window_;
};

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

TEST_F(TimeTrialWindow, KeysTakeNothingWhileTheClockStands)
{
    makeRace(2);
    begin();
    show();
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

TEST_F(TimeTrialWindow, KeysTypedOnAfterARefusalReachNoOtherRider)
{
    makeRace(30);
    begin();
    show();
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

TEST_F(TimeTrialWindow, ATimeEnteredBeforeItsLastFigureDoesNotGetThatOfTheNextRider)
{
    makeRace(30);
    begin();
    show();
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

TEST_F(TimeTrialWindow, WhoeverCrossesBehindARefusedTimeIsTimedAndWhoHasNoneStaysNamed)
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

TEST_F(TimeTrialWindow, AnImpulseBetweenTheFiguresOfABibIsThatOfTheWholeBib)
{
    showRunning(12);
    test::Cable timy;
    connectTimy();
    typeOn("1");
    timy.send(" 0000 C1  00:20:00.0000 00\r");
    test::waitUntil([&] { return column("MSFlexGrid2", 1) == "1"; });
    typeOn("2");
    EXPECT_EQ(column("MSFlexGrid2", 1), "12");
    EXPECT_EQ(stored("dorsal", "master WHERE temps<>''"), "12");
    EXPECT_EQ(textOf("Text3"), "") << "the next impulse is somebody else's";

    press(Qt::Key_Escape);
    typeOn("11");
    timy.send(" 0000 C1  00:20:30.0000 00\r");
    test::waitUntil([&] { return column("MSFlexGrid2", 1) == "12 11"; });
    typeOn("5\n");
    EXPECT_EQ(column("MSFlexGrid2", 1), "12 11 5") << "right behind him: there is no bib 115";
    typeOn("3\t0019\n4"); // half a time, and the next bib in its place
    timy.send(" 0000 C1  00:21:00.0000 00\r");
    test::waitUntil([&] { return column("MSFlexGrid2", 1) == "12 11 5 4"; });
}

TEST_F(TimeTrialWindow, AMenuEntryDoesNotTakeTheKeysFromAnAwaitedTime)
{
    makeRace(30);
    begin();
    show();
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

TEST_F(TimeTrialWindow, ABibIsTypedAnewWheneverTheKeysComeBack)
{
    makeRace(30);
    begin();
    show();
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

TEST_F(TimeTrialWindow, WhoWasTypedToDeleteHisArrivalDoesNotGetTheNextOne)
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

TEST_F(TimeTrialWindow, AnAwaitedBibLeavesTheListsWhereTheyAre)
{
    showRunning(2);
    const auto& above = *window_->findChild<ArrivalPanel*>();
    const int height = above.sizeHint().height();
    typeOn("2");
    EXPECT_EQ(above.sizeHint().height(), height);
}

TEST_F(TimeTrialWindow, ABibGoesOnWhateverWasTouchedBetweenItsFigures)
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

TEST_F(TimeTrialWindow, ATimeOfDayCanBeTypedWhileTheClockShowsOne)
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

TEST_F(TimeTrialWindow, WhoseTimeWasReplacedStaysNamedWhileOthersAreTyped)
{
    showRunning(5);
    hour_.pass(1h);
    typeOn("3\n");
    hour_.pass(1s);
    typeOn("3\n4\n5\n");
    EXPECT_EQ(window_->said(), text::arrivalWasReplaced.with(3, "01:00:00:00"));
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

TEST_F(TimeTrialWindow, SpaceGetsReadyAndF1WorksInASideWindow)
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

TEST_F(TimeTrialWindow, ABurstCountsOnceBehindASideWindowAndAPulledCableIsSaidOnce)
{
    showRunning(3);
    auto timy = std::make_unique<test::Cable>();
    connectTimy();
    command("Command3");
    QWidget& dialog = test::opened("Frame2");

    QByteArray bytes;
    for (int line = 10; line < 30; ++line)
        bytes += " 0000 C1  00:20:" + QByteArray::number(line) + ".0000 00\r\xfe#";
    for (qsizetype from = 0; from < bytes.size(); from += 7) {
        timy->send(bytes.mid(from, 7));
        QCoreApplication::processEvents();
    }
    test::waitUntil([&] { return rowsOf("MSFlexGrid2") >= 20; });
    finishWith(dialog, "Command9(1)");

    timy.reset();
    test::waitUntil([&] { return !window_->said().isEmpty(); });
    EXPECT_EQ(textOf("Label29"), QString(text::cableIsPulled));
    timy = std::make_unique<test::Cable>();
    connectTimy();
    timy->send(" 0000 C1  00:21:00.0000 00\r");
    test::waitUntil([&] { return rowsOf("MSFlexGrid2") >= 21; });
    EXPECT_EQ(rowsOf("MSFlexGrid2"), 21);

    command("Command21");
    QWidget& log = test::opened("Frame10");
    clerk_.enters(text::giveTimeToBib, "3");
    press(Qt::Key_Return);
    EXPECT_EQ(storedOf(3, "temps"), "00:21:00");
    EXPECT_EQ(test::control<platform::Grid>(log, "List4").model()->rowCount(), 22);
}

TEST_F(TimeTrialWindow, ChipsThatAreMisunderstoodAsTheWindowProposesGiveTimesOnlyOnceTheOfficialHasDecided)
{
    const QString exported = "C:\\lectures.txt";
    for (const Answer answer : {Answer::first, Answer::ok}) {
        hour_.setHour(QTime(10, 0));
        makeRace(3);
        sql("UPDATE master SET nTransponder='3005FB63AC1F000' || (4 - dorsal)");
        begin();
        show();
        click(*window_, "Command8");
        hour_.pass(40min);
        platform::writeLines(exported, {});
        const auto connectChips = [&] {
            click(*window_, "Command51(1)");
            QWidget& panel = test::opened("FormCronotec");
            type(panel, "Text2", exported);
            finishWith(panel, "Command1");
        };
        const auto refuse = [&] {
            clerk_.answers(text::readsAreMeantOtherwise, Answer::cancel);
            test::waitUntil([this] { return window_->said() == text::refusedReadsWait; });
            EXPECT_FALSE(test::find(*window_, "Frame31")->isVisible());
        };
        connectChips();
        const QString first = QString(10, u' ') + "3005FB63AC1F0003    10:30:00:000";
        platform::writeLines(exported, {first});
        refuse();
        clerk_.answers(text::readsAreThere, Answer::first);
        connectChips();
        refuse(); // the same settings are no other answer
        EXPECT_EQ(stored("tempsArribada"), "  ");
        clerk_.answers(text::readsAreThere, Answer::first);
        clerk_.answers(text::readsAreMeantOtherwise, answer);
        connectChips();
        test::waitUntil([this] { return !stored("tempsArribada").trimmed().isEmpty(); });
        EXPECT_EQ(stored("tempsArribada"), answer == Answer::ok ? "00:30:00:000  " : "  10:30:00:000");
        if (answer == Answer::first) {
            click(*window_, "Command51(0)");
            connectChips();
            platform::writeLines(exported, {first, QString(10, u' ') + "3005FB63AC1F0002    10:31:00:000"});
            refuse(); // he may have said so by mistake
        }
        window_->close();
    }
}

TEST_F(TimeTrialWindow, TimesThatTheDiskRefusesWaitEachWithItsBibAndGoInByThemselves)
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

TEST_F(TimeTrialWindow, AKeyThatWaitedForTheDiskGivesTheTimeAtWhichItWasPressed)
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

TEST_F(TimeTrialWindow, AnEmptiedArrivalIsADeletionThatAsksFirst)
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

TEST_F(TimeTrialWindow, ATimeTypedBehindACorrectionIsNotThatOfTheCorrectedRider)
{
    QWidget& dialog = correctionBehind("2");
    type(dialog, "Text5(0)", "00000500");
    finishWith(dialog, "Command14(0)");
    EXPECT_EQ(test::control<QLineEdit>(*window_, "Text3").text(), "");
    typeOn("00190000\n");
    EXPECT_EQ(storedOf(2, "tempsSortida,temps"), "00:00:05:000|");
}

TEST_F(TimeTrialWindow, WhoIsTypedBehindTheLastBoxOfACorrectionGetsHisTime)
{
    showRunning(3);
    hour_.pass(20min);
    typeOn("2\n");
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

TEST_F(TimeTrialWindow, WhoIsTypedBehindARefusedCorrectionGetsHisTimeToo)
{
    QWidget& dialog = correctionBehind("2\n");
    type(dialog, "Text5(1)", "001959\n1\n"); // too short
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(stored("temps"), "00:19:00 00:20:00");
}

TEST_F(TimeTrialWindow, BehindAWrongBibWithItsTimeTheNextKeysAreABib)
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

TEST_F(TimeTrialWindow, ATimeThatIsLeftWithTabIsEntered)
{
    makeRace(30);
    begin();
    show();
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

TEST_F(TimeTrialWindow, ATabTooManyLeavesTheBibThatWasTyped)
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

TEST_F(TimeTrialWindow, TheStartsOfARunUnderWayAreNotReplacedUnasked)
{
    makeRace(2);
    begin();
    line(" 0002 C0  00:00:00.7000 00");
    show();
    command("Command3");
    clerk_.answers(text::startsWillBeReplaced, Answer::cancel);
    click(test::opened("Frame2"), "Command9(0)");
    EXPECT_EQ(storedOf(2, "tempsSortida"), "00:00:00:700");
}

TEST_F(TimeTrialWindow, BeforeTheStartOnlyDelaysAreAskedAboutWhenIntervalsAreWorkedOut)
{
    makeRace(4);
    begin();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:00:30"), {}, 0, false, RaceTime()}); // not worked out yet
    show();
    command("Command3");
    finishWith(test::opened("Frame2"), "Command9(0)");
    EXPECT_EQ(stored("tempsSortida"), "00:01:30:000 00:01:00:000 00:00:30:000 00:00:00:000");

    typeOn("2");
    command("submodif3(1)");
    QWidget& delay = test::opened("Frame8");
    typeOn("000200");
    finishWith(delay, "Command16");
    command("Command3");
    clerk_.answers(text::startsByHandWillGo, Answer::cancel);
    click(test::opened("Frame2"), "Command9(0)");
    EXPECT_EQ(stored("tempsSortida"), "00:03:00:000 00:02:30:000 00:00:30:000 00:00:00:000");
}

TEST_F(TimeTrialWindow, AnotherKindOfClockKeepsTheStartsThatWereChangedByHand)
{
    makeRace(4);
    begin();
    changeStartsFrom(*trial_, trial_->starting(2)->id, {at("00:05:00"), {}});
    corregeixTemps(*trial_, *trial_->starting(3), at("10:30:00"), {}); // by the clock that reads the hour
    finish(4, "10:20:00");
    finish(1, "00:30:00"); // by the race clock, which counts from 0
    show();
    const auto choose = [this](const QString& clock, const char* first) {
        command("Command3");
        QWidget& dialog = test::opened("Frame2");
        click(dialog, clock);
        clerk_.answers(text::startsWillMove, Answer::ok);
        finishWith(dialog, "Command9(0)");
        EXPECT_EQ(storedOf(4, "tempsSortida"), first);
    };
    choose("Option13(1)", "10:00:00:000");
    EXPECT_EQ(stored("tempsSortida"), "10:08:00:000 10:06:00:000 10:30:00:000 10:00:00:000");
    EXPECT_EQ(stored("temps"), "   00:20:00");
    EXPECT_EQ(textOf("message"), text::arrivalsBeforeStart.with(1));
    choose("Option13(0)", "00:00:00:000");
    EXPECT_EQ(textOf("message"), QString(text::timeReadsHour)) << "of who was timed by the other clock";
}

TEST_F(TimeTrialWindow, AClockThatIsStartedAtZeroAsksWhetherTheFirstOneOfALaterStartIsLeaving)
{
    for (const Answer answer : {Answer::no, Answer::yes}) {
        makeRace(2);
        begin();
        changeStartsFrom(*trial_, trial_->startList().front()->id, {at("00:10:00"), {}});
        show();
        clerk_.answers(text::firstLeavesNow, answer);
        click(*window_, "Command8");
        const bool leaves = answer == Answer::yes;
        timekeeper_->catchUp();
        EXPECT_EQ(timekeeper_->clock().reading(), at(leaves ? "00:10:00" : "00:00:00"));
        EXPECT_EQ(window_->said(), leaves ? QString() : text::firstStartsAtReading.with("00:10:00"));
        window_.reset();
        timekeeper_->cancelRide();
    }
}

TEST_F(TimeTrialWindow, AClockThatWasStoppedByMistakeGoesOnAsIfItNeverHad)
{
    const struct {
        const char* what;
        std::chrono::seconds stoppedAfter; ///< they start a minute apart
        std::optional<Answer> goesOn; ///< nobody is asked without it
        const char* reading; ///< none while it stands
    } cases[] = {
        {"by mistake", 10min, Answer::yes, "00:10:20"},
        {"behind a rehearsal", 10min, Answer::no, "00:00:00"},
        {"left stopped", 10min, Answer::cancel, nullptr},
        {"set going too soon", 5s, {}, "00:00:00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        showRunning(3);
        hour_.pass(c.stoppedAfter);
        clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
        command("menu1");
        hour_.pass(20s);
        if (c.goesOn)
            clerk_.answers(text::clockGoesOn, *c.goesOn);
        click(*window_, "Command8");
        timekeeper_->catchUp();
        EXPECT_EQ(timekeeper_->clock().reading(), c.reading ? std::optional(at(c.reading)) : std::nullopt);
        window_.reset();
    }
}

TEST_F(TimeTrialWindow, AStoppedClockMayGoOnUntilAnotherHasTimedSomebody)
{
    showRunning(3);
    hour_.pass(10min);
    typeOn("3\n");
    const auto stopAndStart = [this](Answer goesOn) {
        clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
        command("menu1");
        hour_.pass(20s);
        clerk_.answers(text::clockGoesOn, goesOn);
        click(*window_, "Command8");
        timekeeper_->catchUp();
    };
    stopAndStart(Answer::no); // by mistake
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:00:00"));
    stopAndStart(Answer::yes);
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:10:40"));
}

TEST_F(TimeTrialWindow, NobodyIsTimedWhileItIsAskedWhichClockGoesOn)
{
    showRunning(3);
    hour_.pass(10min);
    const test::BusyOfficial official({[] {},
        [this] {
            hour_.pass(3s);
            typeOn("2\n");
        }});
    command("menu1");
    click(*window_, "Command8");
    EXPECT_EQ(storedOf(2, "tempsArribada"), "");
    timekeeper_->catchUp();
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:10:03"));
}

TEST_F(TimeTrialWindow, AnotherClockThatIsOnlyStoredTakesTheStartsAlong)
{
    makeRace(2);
    begin();
    show();
    command("Command3");
    QWidget& dialog = test::opened("Frame2");
    click(dialog, "Option13(1)");
    type(dialog, "Text6(0)", "1030");
    clerk_.answers(text::startsWillMove, Answer::cancel);
    click(dialog, "Command9(1)");
    EXPECT_EQ(stored("tempsSortida"), "00:01:00:000 00:00:00:000");
    clerk_.answers(text::startsWillMove, Answer::ok);
    finishWith(dialog, "Command9(1)");
    EXPECT_EQ(stored("tempsSortida"), "10:31:00:000 10:30:00:000");
}

TEST_F(TimeTrialWindow, AnHourThatIsTypedUnderWayMovesWhoHasLeftOnlyWhenTheOfficialSaysSo)
{
    makeRace(3);
    begin();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:30:00"), {}, 0, true, at("10:00:00")});
    recalculaTempsSortida(*trial_);
    hour_.setHour(QTime(10, 0));
    show();
    click(*window_, "Command8");
    hour_.pass(40min);
    finish(3, "10:35:00"); // bib 2 is under way, bib 1 waits
    const struct {
        const char* hour;
        Answer answer;
        const char* starts;
        const char* time;
    } cases[] = {
        {"1005", Answer::cancel, "11:00:00:000 10:30:00:000 10:00:00:000", "00:35:00"},
        {"1005", Answer::first, "11:05:00:000 10:30:00:000 10:00:00:000", "00:35:00"},
        {"1000", Answer::first, "11:00:00:000 10:30:00:000 10:00:00:000", "00:35:00"},
        {"1005", Answer::second, "11:05:00:000 10:35:00:000 10:05:00:000", "00:30:00"},
        {"1000", Answer::second, "11:00:00:000 10:30:00:000 10:00:00:000", "00:35:00"},
    };
    const struct {
        const char* command;
        const char* dialog;
        const char* box;
        const char* button;
    } ways[] = {
        {"Command3", "Frame2", "Text6(0)", "Command9(1)"},
        {"submodif4(1)", "Frame9", "Text6(1)", "Command17"},
    };
    for (const bool isRunning : {true, false}) {
        if (!isRunning)
            timekeeper_->stopClock();
        for (const auto& way : ways)
            for (const auto& c : cases) {
                SCOPED_TRACE(testing::Message() << way.dialog << ' ' << c.hour << ' ' << isRunning);
                command(way.command);
                QWidget& dialog = test::opened(way.dialog);
                type(dialog, way.box, c.hour);
                clerk_.answers(text::startsWillMove, c.answer);
                click(dialog, way.button);
                if (c.answer == Answer::cancel) {
                    clerk_.answers(text::leaveUnstored, Answer::ok);
                    dialog.close();
                }
                test::opened("FormRavod");
                EXPECT_EQ(stored("tempsSortida"), c.starts);
                EXPECT_EQ(storedOf(3, "temps"), c.time);
            }
    }
}

TEST_F(TimeTrialWindow, AnHourThatMovesNobodyWhileTheClockRunsTellsHowToPutOffTheNextOnes)
{
    showRunning(2);
    const struct {
        const char* command;
        const char* dialog;
        const char* box;
        const char* hour;
        const char* button;
        bool recalculates = false;
    } cases[] = {
        {"Command3", "Frame2", "Text6(0)", "1005", "Command9(1)"},
        {"Command3", "Frame2", "Text6(0)", "1010", "Command9(0)", true},
        {"submodif4(1)", "Frame9", "Text6(1)", "1015", "Command17"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.dialog << ' ' << c.button);
        window_->say({});
        command(c.command);
        QWidget& dialog = test::opened(c.dialog);
        type(dialog, c.box, c.hour);
        if (c.recalculates)
            clerk_.answers(text::startsWillBeReplaced, Answer::ok);
        finishWith(dialog, c.button);
        EXPECT_EQ(window_->said(), text::startsStayWhileClockRuns.with(text::posarRetardAUnaSortida));
    }
}

TEST_F(TimeTrialWindow, StartsByAClockThatReadsTheHourArePutOffWithIt)
{
    makeRace(3);
    begin();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, true, at("10:00:00")});
    recalculaTempsSortida(*trial_);
    changeStartsFrom(*trial_, trial_->starting(2)->id, {at("00:05:00"), {}});
    show();
    command("submodif4(1)");
    QWidget& hour = test::opened("Frame9");
    typeOn("1030");
    clerk_.answers(text::startsWillMove, Answer::ok);
    finishWith(hour, "Command17");
    EXPECT_EQ(stored("tempsSortida"), "10:37:00:000 10:35:00:000 10:30:00:000") << "with the delay";

    command("Command3");
    QWidget& dialog = test::opened("Frame2");
    type(dialog, "Text6(0)", "1040");
    type(dialog, "Text6(2)", "1030"); // a chronometer that is ten minutes behind
    finishWith(dialog, "Command9(1)");
    EXPECT_EQ(window_->said(), text::chronometerGivesHour.with("10:30:00", "10:40"));
}

TEST_F(TimeTrialWindow, ADelayTellsTheNewStartsBeforeItGivesThem)
{
    makeRace(4);
    begin();
    show();
    typeOn("3");
    command("submodif3(1)");
    QWidget& dialog = test::opened("Frame8");
    typeOn("000125");
    click(dialog, "Check3");
    EXPECT_EQ(test::control<QLabel>(dialog, "outcome").text(),
        text::startWillBe.with(3, "00:01:25:00", "00:01:00:00") + u'\n'
            + text::startWillBe.with(2, "00:03:25:00", "00:02:00:00"));
    finishWith(dialog, "Command16");
    EXPECT_EQ(stored("tempsSortida"), "00:04:25:000 00:03:25:000 00:01:25:000 00:00:00:000");
    EXPECT_EQ(textOf("Text3"), "") << "the next time is not his";

    sql("UPDATE master SET tempsSortida='' WHERE dorsal=3");
    command("submodif3(1)");
    EXPECT_EQ(test::control<QLabel>(test::opened("Frame8"), "outcome").text(),
        text::startWillBe.with(3, "00:01:00:00", text::withoutStart) + u'\n'
            + text::startWillBe.with(2, "00:02:00:00", "00:03:25:00"));
}

TEST_F(TimeTrialWindow, ADelayToldLateChangesTheTimesOfThoseBehindOnlyAfterAQuestion)
{
    makeRace(4);
    begin();
    for (const int dorsal : {4, 3, 2})
        finish(dorsal, "00:20:00");
    show();
    typeOn("3");
    command("submodif3(1)");
    QWidget& dialog = test::opened("Frame8");
    typeOn("000130");
    clerk_.answers(text::timesBehindWillChange, Answer::cancel);
    click(dialog, "Command16");
    EXPECT_EQ(stored("temps"), " 00:18:00 00:19:00 00:20:00");
    clerk_.answers(text::timesBehindWillChange, Answer::ok);
    finishWith(dialog, "Command16");
    EXPECT_EQ(stored("temps"), " 00:17:30 00:18:30 00:20:00");
}

TEST_F(TimeTrialWindow, IntervalsTakeADelayFromThoseBehindOnlyAfterAQuestion)
{
    makeRace(4);
    begin();
    changeStartsFrom(*trial_, trial_->starting(2)->id, {at("00:05:00"), {}});
    const QString starts = stored("tempsSortida");
    show();
    typeOn("3");
    command("submodif3(2)");
    QWidget& dialog = test::opened("Frame8");
    clerk_.answers(text::startsByHandWillGo, Answer::cancel);
    click(dialog, "Command16");
    EXPECT_EQ(stored("tempsSortida"), starts);
    click(dialog, "Check3"); // they keep their intervals
    finishWith(dialog, "Command16");
    EXPECT_EQ(stored("tempsSortida"), starts);
}

TEST_F(TimeTrialWindow, WhoHasLeftByTheClockGetsAnotherStartOnlyAfterAQuestion)
{
    showRunning(4);
    const auto delayed = [this](const QString& gap) -> QWidget& {
        typeOn("3");
        command("submodif3(1)");
        QWidget& dialog = test::opened("Frame8");
        typeOn(gap);
        return dialog;
    };
    hour_.pass(90s);
    finishWith(delayed("000130"), "Command16"); // those behind still wait
    const QString starts = "00:03:30:000 00:02:30:000 00:01:30:000 00:00:00:000";
    EXPECT_EQ(stored("tempsSortida"), starts);

    hour_.pass(70s); // the next one has left, and nobody has arrived
    clerk_.answers(text::timesBehindWillChange, Answer::cancel);
    click(delayed("000200"), "Command16");
    press(Qt::Key_Escape);
    test::opened("FormRavod");
    command("Command3");
    clerk_.answers(text::startsWillBeReplaced, Answer::cancel);
    click(test::opened("Frame2"), "Command9(0)");
    EXPECT_EQ(stored("tempsSortida"), starts);
}

TEST_F(TimeTrialWindow, InsertsNobodyUntilARiderIsChosen)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET orden=0 WHERE dorsal=1");
    show();
    EXPECT_TRUE(test::find(*window_, "Label16(0)")->property("alarm").toBool());
    typeOn("2");
    command("submodif2(2)");
    QWidget& dialog = test::opened("Frame7");
    click(dialog, "Command15(0)");
    EXPECT_EQ(stored("orden"), "0 2 1");

    test::control<platform::Grid>(dialog, "List3").goTo(0);
    finishWith(dialog, "Command15(0)");
    test::waitUntil([&] { return column("MSFlexGrid1", 1) == "3 1 2"; });
    EXPECT_EQ(window_->said(), text::startsAreToBeRecalculated.with(1));
    EXPECT_EQ(textOf("Text3"), "") << "the next time is not that of the rider behind him";
    EXPECT_TRUE(test::find(*window_, "Label16(0)")->property("alarm").toBool());
}

TEST_F(TimeTrialWindow, NamesWhoHasNoStartTimeUntilHeGetsOne)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET tempsSortida='' WHERE dorsal=1");
    show();
    const QString lacksOne = text::startsAreToBeRecalculated.with(1);
    EXPECT_EQ(window_->said(), lacksOne);
    command("submodif4(2)");
    EXPECT_EQ(window_->said(), text::timesRecalculated + u'\n' + lacksOne);
    clerk_.answers(text::printWithoutAllStarts, Answer::cancel);
    command("submenueditar(1)");

    command("Command3");
    finishWith(test::opened("Frame2"), "Command9(0)");
    test::waitUntil([&] { return !window_->said().contains(lacksOne); });
    EXPECT_FALSE(test::find(*window_, "Label16(0)")->property("alarm").toBool());
    command("submenueditar(1)");
    test::opened("formRichText");
}

TEST_F(TimeTrialWindow, WhereAStartWasPutOffALateRiderGetsHisByHand)
{
    makeRace(4);
    begin();
    const auto adviceAfter = [&](const QString& statement) {
        sql(statement);
        show();
        return window_->said();
    };
    EXPECT_EQ(adviceAfter("UPDATE master SET tempsSortida='' WHERE dorsal=1"), text::startsAreToBeRecalculated.with(1));
    EXPECT_EQ(
        adviceAfter("UPDATE master SET tempsSortida='00:09:00:000' WHERE dorsal=3"), text::startsAreToBeTyped.with(1));
}

TEST_F(TimeTrialWindow, EscHandsTheResultsOnAndTheTickDoesItAfterEveryTime)
{
    showRunning(2);
    const auto timesOnScreens = [&] {
        return platform::Database(platform::joined(installation().folders().transferencia, "cursa.mdb"))
            .number("SELECT count(*) FROM masterCRI WHERE clasificacio>0");
    };
    hour_.pass(20min);
    typeOn("2\n");
    press(Qt::Key_Escape);
    test::waitUntil([&] { return window_->said() == QString(text::resultsTransferred); });
    EXPECT_EQ(timesOnScreens(), 1);
    typeOn("96\n");
    click(*window_, "Command24");
    test::waitUntil([&] { return window_->said().contains(text::resultsTransferred); });
    EXPECT_TRUE(window_->said().contains("96"));

    click(*window_, "Command35");
    type(*window_, "Text3", "1\n");
    test::waitUntil([&] { return timesOnScreens() == 2; });
}

TEST_F(TimeTrialWindow, ATimeIsReadOnTheScreenThatItOpened)
{
    showRunning(2);
    hour_.pass(20min);
    typeOn("2\n");
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::ok);
    command("Command25(1)");
    test::waitForScreen("FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 00:20:00 00"});
    hour_.pass(30s);
    type(*window_, "Text3", "1\n");
    test::waitForScreen(
        "FormBTTPantallaChallenge", {"1 1 Vidal, Oriol ELITE 00:19:30 00", "2 2 Roca, Marc SUB23 00:20:00 00 +30"});
}

TEST_F(TimeTrialWindow, BibsTypedUnderTheQuestionsOfAScreenGetTheirTimes)
{
    showRunning(12);
    hour_.pass(20min);
    platform::seat(nullptr);
    const auto typeUnderQuestion = [](const QString& keys) {
        QTimer::singleShot(0, [keys] {
            QWidget& question = test::opened("question");
            typeOn(keys);
            EXPECT_TRUE(question.isVisible());
            for (QPushButton* answer : question.findChildren<QPushButton*>())
                if (answer->property("role") == "main")
                    return answer->click();
        });
    };
    typeUnderQuestion("2\n1");
    command("Command25(1)");
    test::opened("FormRavod");
    typeOn("2\n");
    EXPECT_EQ(column("MSFlexGrid2", 1), "2 12");

    test::waitUntil([] { return test::publicScreen("FormBTTPantallaChallenge"); });
    typeUnderQuestion("3\n");
    test::control<QPushButton>(*test::publicScreen("FormBTTPantallaChallenge"), "Command1").click();
    EXPECT_EQ(column("MSFlexGrid2", 1), "2 12 3");
    EXPECT_FALSE(test::publicScreen("FormBTTPantallaChallenge"));

    QTimer::singleShot(0, [] {
        test::opened("question");
        typeOn("4\n");
        press(Qt::Key_Escape);
    });
    command("submodif2(1)");
    EXPECT_EQ(column("MSFlexGrid2", 1), "2 12 3 4") << "under the question before a deletion";
    EXPECT_NE(storedOf(3, "temps"), "");
}

TEST_F(TimeTrialWindow, TheLivePageIsUploadedAndFollowsEveryTime)
{
    test::Desktop desktop;
    showRunning(2);
    hour_.pass(20min);
    command("Command25(2)");
    EXPECT_EQ(desktop.started, QStringList("Zuzaziv"));
    typeOn("2\n");
    const QString page = platform::joined(installation().folders().impresio, "GeneralWEB.htm");
    const auto isWritten = [&] { return platform::linesIn(page).join(u' ').contains("Roca,Marc"); };
    test::waitUntil(isWritten);
    window_.reset();
    platform::removeFile(page); // another race was looked at
    show();
    test::waitUntil(isWritten);
    test::waitUntil([&] { return window_->said() == text::livePageNotUploaded; });

    command("Command25(2)");
    window_.reset();
    show();
    EXPECT_FALSE(window_->findChild<QAction*>("Command25(2)")->isChecked()) << "it stays off";
}

TEST_F(TimeTrialWindow, TheBoardOfATrialInGroupsFollowsEveryTimeAndStaysClosedOnceItIsClosed)
{
    makeRace(3, Type::gynkama);
    begin();
    show();
    click(*window_, "Command8");
    hour_.pass(20min);
    typeOn("3\n96\n");
    press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), "");
    EXPECT_FALSE(test::publicScreen("FormRavodPantalla")) << "Esc was for what was told";
    press(Qt::Key_Escape);
    test::waitForScreen("FormRavodPantalla", {"1 3 Güell, Pau SUB21 Taller Martí 00:20:00 00"});
    EXPECT_EQ(focus(), "Text3");
    test::publicScreen("FormRavodPantalla")->close();
    press(Qt::Key_Escape);
    EXPECT_FALSE(test::publicScreen("FormRavodPantalla"));
}

TEST_F(TimeTrialWindow, ABoardOpenedBeforeTheStartFollowsTheClockTheTimesAndTheirCorrection)
{
    makeRace(3, Type::gynkama);
    begin();
    show();
    command("board");
    const auto& clock = test::control<QWidget>(*test::publicScreen("FormRavodPantalla"), "raceTime");
    EXPECT_FALSE(clock.isVisible());
    click(*window_, "Command8");
    test::waitUntil([&] { return clock.isVisible(); });
    hour_.pass(20min);
    typeOn("3\n");
    test::waitForScreen("FormRavodPantalla", {"1 3 Güell, Pau SUB21 Taller Martí 00:20:00 00"});

    clerk_.answers(text::deleteArrivalOf, Answer::ok);
    command("submodif2(1)");
    test::waitForScreen("FormRavodPantalla", {});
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
    command("Command3");
    finishWith(test::opened("Frame2"), "Command9(0)");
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

TEST_F(TimeTrialWindow, WhatAnotherComputerHasSetForTheStartsStays)
{
    makeRace(2);
    begin();
    show();
    DadesCRI there = DadesCRI::read(*trial_);
    const auto openWhilePutOffTo = [&](const char* hour) -> QWidget& {
        command("Command3");
        QWidget& dialog = test::opened("Frame2");
        there.horaPrimeraSortida = at(hour);
        desaDadesCRI(*trial_, there);
        return dialog;
    };
    QWidget& looking = openWhilePutOffTo("10:07:00");
    test::waitUntil([&] { return window_->windowTitle().contains("10:07"); });
    finishWith(looking, "Command9(1)");
    EXPECT_EQ(DadesCRI::read(*trial_), there);

    QWidget& dialog = openWhilePutOffTo("10:15:00");
    type(dialog, "Text22(2)", "000030");
    click(dialog, "Command9(1)");
    EXPECT_EQ(dynamic_cast<platform::Window&>(dialog).said(), QString(text::startDataChangedElsewhere));
    type(dialog, "Text22(2)", "000030"); // beside the hour that it shows now
    finishWith(dialog, "Command9(1)");
    there.intervalSortida = at("00:00:30");
    EXPECT_EQ(DadesCRI::read(*trial_), there);
}

TEST_F(TimeTrialWindow, WhatWasRefusedStaysInSightWhenAnotherComputerStores)
{
    makeRace(2);
    begin();
    finish(1, "00:20:00");
    show();
    typeOn("2");
    press(Qt::Key_F1);
    common::Race elsewhere(installation(), race_->folder());
    elsewhere.store(common::Change::riders,
        [](platform::Transaction& riders) { riders.run("UPDATE master SET cognom1='Vilaclara' WHERE dorsal=1"); });
    race_->lookForForeignChanges();
    test::waitUntil([&] { return column("DataGrid1", 3).contains("Vilaclara"); });
    EXPECT_EQ(window_->said(), QString(text::clockDoesNotRun));
}

TEST_F(TimeTrialWindow, StartDataThatAChoiceSwitchesOffAreBackWhenItIsChosenBack)
{
    makeRace(2);
    begin();
    DadesCRI start = DadesCRI::read(*trial_);
    start.intervalUltims = at("00:02:00");
    start.nombreUltims = 10;
    start.sortidaHoraRavod = true;
    start.horaRavod = at("10:30:00");
    desaDadesCRI(*trial_, start);
    show();
    const auto store = [this](std::initializer_list<const char*> choices) {
        command("Command3");
        QWidget& dialog = test::opened("Frame2");
        for (const char* choice : choices)
            click(dialog, choice);
        finishWith(dialog, "Command9(1)");
        return DadesCRI::read(*trial_);
    };
    EXPECT_EQ(store({"Option2(1)", "Option2(0)", "Option13(0)", "Option13(1)"}), start);
    EXPECT_EQ(store({"Option2(1)"}).nombreUltims, 0);
}

TEST_F(TimeTrialWindow, StartsThatWereTypedAreDroppedOnlyWhenTheOfficialAgrees)
{
    makeRace(2);
    begin();
    show();
    const auto typed
        = [](const char* box, const char* time) { return [=](QWidget& dialog) { type(dialog, box, time); }; };
    const struct {
        const char* command;
        const char* dialog;
        std::function<void(QWidget&)> change;
    } cases[] = {
        {"Command3", "Frame2", typed("Text22(2)", "000030")},
        {"Command3", "Frame2", typed("Text22(2)", "0000")},
        {"submodif4(1)", "Frame9", typed("Text6(1)", "1130")},
        {"Command26", "Frame13", [](QWidget& dialog) { click(dialog, "Command48(1)"); }},
        {"Command1", "Frame1",
            [](QWidget& dialog) {
                click(dialog, "Option1(2)");
                typeOn("2\n");
            }},
    };
    for (const auto& [name, dialog, change] : cases) {
        SCOPED_TRACE(dialog);
        for (const bool changes : {false, true}) {
            command(name);
            QWidget& opened = test::opened(dialog);
            if (changes) {
                change(opened);
                clerk_.answers(text::leaveUnstored, Answer::no);
                opened.close();
                ASSERT_TRUE(opened.isVisible());
                clerk_.answers(text::leaveUnstored, Answer::yes);
            }
            opened.close();
            test::waitUntil([&] { return !window_->findChild<QWidget*>(dialog); });
        }
    }

    command("submodif4(1)");
    type(test::opened("Frame9"), "Text6(1)", "1130");
    finishWith(test::opened("Frame9"), "Command17");
    EXPECT_EQ(DadesCRI::read(*trial_).horaPrimeraSortida, at("11:30:00"));
}

TEST_F(TimeTrialWindow, TeamOptionsOfAnotherComputerStay)
{
    makeRace(4, Type::contrarrellotgeEquips);
    begin();
    show();
    QWidget& dialog = test::opened("Frame14");
    common::Race elsewhere(installation(), race_->folder());
    elsewhere.changeRecord([](common::RegistreCursa& record) { record.modeTempsEquipCRE = 2; });
    click(dialog, "Option7(1)");
    click(dialog, "Command30");
    EXPECT_EQ(dynamic_cast<platform::Window&>(dialog).said(), QString(text::settingsChangedElsewhere));
    EXPECT_EQ(race_->record().modeTempsEquipCRE, 2);
    click(dialog, "Option7(0)"); // as it was
    finishWith(dialog, "Command30");
    EXPECT_EQ(race_->record().modeTempsEquipCRE, 2);

    command("teamOptions");
    click(test::opened("Frame14"), "Option7(1)");
    clerk_.answers(text::leaveUnstored, Answer::yes);
    press(Qt::Key_Escape);
    test::opened("FormRavod");
}

TEST_F(TimeTrialWindow, ATeamsTimeLeadsToItsRiders)
{
    makeRace(4, Type::contrarrellotgeEquips, [](auto& record) { record.retardMaximCRE = 105; });
    sql("UPDATE master SET club='Montclar'");
    begin();
    show();
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    hour_.pass(25min + 10450ms);
    typeOn("1\n");

    QWidget& team = test::opened("FormCorredorsEquip");
    typeOn("3\n9\n3\n");
    test::control<platform::Grid>(team, "MSFlexGrid3").editCell(0, 4);
    typeOn("03000000"); // no Enter: the button takes it
    click(team, "Command1");
    EXPECT_FALSE(dynamic_cast<platform::Window&>(team).said().isEmpty()) << "longer than a rider may take";
    clerk_.answers(text::riderWillNotHaveArrived, Answer::ok);
    type(team, "Text2", "2\n");
    type(team, "Text1(2)", "3");
    team.close();
    EXPECT_TRUE(team.isVisible()) << "bib 3 stands twice";
    team.close();
    EXPECT_EQ(stored("retirat,orden,temps,centesimes"), "|2|02:10:10|450 R|0||0 |1|00:25:10|450 |3|00:25:10|450");

    command("teamOptions");
    click(test::opened("Frame14"), "Option5(1)");
    finishWith(test::opened("Frame14"), "Command30");
    EXPECT_EQ(storedOf(1, "temps"), "03:00:00") << "riders may take as long as they like";
}

TEST_F(TimeTrialWindow, TheOrderOfATeamIsTypedOverTheFormerOne)
{
    makeRace(5, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Montclar'");
    begin();
    show();
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    hour_.pass(25min);
    typeOn("1\n");
    QWidget& team = test::opened("FormCorredorsEquip");
    typeOn("1\n2\n3\n4\n5\n");
    click(team, "Command1");
    test::control<QWidget>(team, "Text1(1)").setFocus(Qt::TabFocusReason);
    typeOn("1\n4\n");
    EXPECT_EQ(dynamic_cast<platform::Window&>(team).said(), text::bibHasMovedUp.with(4, 2));
    typeOn("2\n3\n5\n");
    team.close();
    EXPECT_EQ(stored("orden"), "1 3 4 2 5");
}

TEST_F(TimeTrialWindow, ATeamThatCrossesWhileTheRidersOfAnotherAreEnteredKeepsItsTime)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=CASE WHEN dorsal<3 THEN 'A' ELSE 'B' END");
    begin();
    show();
    EXPECT_EQ(test::control<QAbstractButton>(test::opened("Frame14"), "Option5(0)").text(),
        QString(text::teamTimeForDroppedToo));
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    hour_.pass(20min);
    typeOn("1\n");
    QWidget& team = test::opened("FormCorredorsEquip");
    hour_.pass(9s);
    typeOn("2\n");
    EXPECT_EQ(dynamic_cast<platform::Window&>(team).said(), text::otherTeamMayHaveArrived.with(2, "00:20:09:00"))
        << "a rider of this team has the same bib";
    typeOn("1\n3\n");
    finishWith(team, "Command30");

    EXPECT_EQ(column("MSFlexGrid2", 1), "1 0") << "team 1 is in, and there is no team 3";
    grid("MSFlexGrid2").editCell(1, 1);
    typeOn("2\n");
    QWidget& otherTeam = test::opened("FormCorredorsEquip");
    typeOn("9\n");
    test::press(Qt::Key_Escape); // takes the message away
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(otherTeam.isVisible()) << "a bib of nobody holds no one up";
    EXPECT_EQ(stored("temps", "equips ORDER BY dorsal"), "00:19:00 00:20:09");
}

TEST_F(TimeTrialWindow, AfterAKillTheTeamsThatStillNeedItGetTheirRidersOrder)
{
    makeRace(3, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=char(64+dorsal)");
    begin();
    timekeeper_->pressStart(false);
    finish(3, "00:20:00");
    finish(1, "00:25:00");
    finish(2, "00:30:00");
    sql("UPDATE master SET orden=1 WHERE club='B'");
    show();
    QStringList asked;
    while (asked.size() < 2) {
        QWidget& team = test::opened("FormCorredorsEquip");
        asked << test::find(team, "bandTitle")->property("text").toString();
        team.close();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    EXPECT_EQ(asked, (QStringList{"C", "A"}));
    test::opened("FormRavod");
}

TEST_F(TimeTrialWindow, OnTheTrackTheClockTimesOneRiderAfterTheOther)
{
    const TimedEvent event = makeTrackEvent(3, "Kilometre_1");
    open(event);
    ordreInversDelDorsal(*trial_);
    show(event);

    typeOn("1 2  "); // rider 1 does not come
    hour_.pass(65007ms);
    typeOn(" ");
    EXPECT_EQ(textOf("Label2(0)"), "00:00:00");

    typeOn("1  ");
    hour_.pass(3s);
    click(*window_, "Command41");
    typeOn("  ");
    hour_.pass(66s);
    command("menu1");
    hour_.pass(9s);
    click(*window_, "Command10");
    EXPECT_EQ(column("DataGrid1", 5), "00:01:05:007 00:01:06:000");

    typeOn("3");
    test::press(Qt::Key_Backspace);
    click(*window_, "Command39"); // he leaves before anybody has typed his bib
    hour_.pass(67s);
    typeOn(" ");
    const QString said = text::rideNeedsBib.with("00:01:07:000");
    EXPECT_EQ(window_->said(), said);
    click(*window_, "Command39"); // the next one is off before anybody has looked
    EXPECT_EQ(window_->said(), text::leftWithoutBib + u'\n' + said);
    hour_.pass(68s);
    press(Qt::Key_F1);
    EXPECT_EQ(textOf("Label2(0)"), "00:00:00");
    typeOn("3\n000107000\n");
    EXPECT_EQ(column("DataGrid1", 5), "00:01:05:007 00:01:06:000 00:01:07:000");
    EXPECT_EQ(window_->said(), text::rideNeedsBib.with("00:01:08:000"));

    typeOn("4");
    press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), text::rideNeedsBib.with("00:01:08:000")) << "only the wrong bib goes";
    press(Qt::Key_Escape);
    test::press(Qt::Key_Backspace);
    click(*window_, "Command39");
    EXPECT_EQ(window_->said(), QString(text::leftWithoutBib));
    hour_.pass(12s);
    typeOn("3\n");
    hour_.pass(54s);
    press(Qt::Key_F1);
    EXPECT_EQ(column("DataGrid1", 5), "00:01:05:007 00:01:06:000 00:01:06:000");
    EXPECT_EQ(window_->findChild<QAction*>("submenuimprimir(2)"), nullptr);
}

TEST_F(TimeTrialWindow, WhoeverIsTimedElsewhereUnderTheQuestionOfANewOrderIsNamedBeforeHisTimeGoes)
{
    makeRace(3);
    begin();
    show();
    const auto time = [&] { return storedOf(2, "tempsTotal"); };
    const test::BusyOfficial official(
        {[&] { test::runThere(race_->folder(), "UPDATE master SET retirat='',tempsTotal='00:20:00' WHERE dorsal=2"); },
            [&] { EXPECT_EQ(time(), "00:20:00"); }});
    command("Command1");
    click(test::opened("Frame1"), "Command4(0)");
    ASSERT_EQ(official.asked().size(), 2);
    EXPECT_TRUE(official.asked()[1].startsWith(text::moreWouldGo + "\n2 - "));
    EXPECT_EQ(time(), "");
}

TEST_F(TimeTrialWindow, AKeirinOnlyGetsItsStartOrder)
{
    show(makeTrackEvent(3, "Keirin_1"));
    EXPECT_FALSE(test::find(*window_, "Text3")->isVisible());
    command("Command1");
    QWidget& order = test::opened("Frame1");
    click(order, "Option1(2)");
    typeOn("3\n1\n");
    finishWith(order, "Command4(0)");

    command("Command1");
    clerk_.answers(text::continuarFentOrdreSortidaNouCompte, Answer::cancel);
    click(test::opened("Frame1"), "Command4(0)");
    press(Qt::Key_Escape);
    test::opened("FormRavod");
    click(*window_, "Command42");
    EXPECT_EQ(stored("arribada", "Keirin_1 ORDER BY dorsal"), "2 3 1");
}

TEST_F(TimeTrialWindow, ANewOrderTakesTheRoundsThatWereRiddenByTheFormerOneOnlyAfterAQuestion)
{
    show(makeTrackEvent(2, "Keirin_1"));
    const QStringList state = {"4", "1Z", "1021", "0", "1", "0"};
    platform::writeLines(race_->file("Keirin_1_cami.txt"), state);
    platform::writeLines(race_->file("Keirin_1serie1Z.txt"), state + QStringList{"1", "", "2", "2", "", "1"});
    command("Command1");
    for (const Answer answer : {Answer::cancel, Answer::ok}) {
        clerk_.answers(text::dropsRounds, answer);
        click(test::opened("Frame1"), "Command4(0)");
        EXPECT_EQ(platform::fileNames(race_->folder(), "Keirin_1*").size(), answer == Answer::ok ? 0 : 2);
    }
}

}

}
