#include "capture/chronometer/chronometers.h"
#include "capture/texts.h"
#include "support/devices/cable.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

#include <QListWidget>

namespace timetrial {

/// Counts the lines that chronometers have read, also those that wait for the timekeeper.
class LinesRead : public QObject {
public:
    explicit LinesRead(capture::Chronometers& chronometers) { chronometers.installEventFilter(this); }
    int count = 0;

private:
    bool eventFilter(QObject*, QEvent* event) override
    {
        count += event->type() == QEvent::MetaCall;
        return false;
    }
};

class CapturedTimes : public TrialWindow {
protected:
    /// Gives the bibs of all who have crossed so far.
    QString cross(const test::Cable& timy)
    {
        const int times = rowsOf("MSFlexGrid2");
        timy.send(" 0000 C1  00:2" + QByteArray::number(times) + ":00.0000 00\r");
        test::waitUntil([&] { return rowsOf("MSFlexGrid2") > times; });
        return column("MSFlexGrid2", 1);
    }
};

TEST_F(CapturedTimes, AnImpulseBetweenTheFiguresOfABibIsThatOfTheWholeBib)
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

TEST_F(CapturedTimes, ImpulsesThatComeWhileSomebodyIsRegisteredWaitForTheTimekeeper)
{
    showRunning(3);
    const test::Cable timy;
    connectTimy();
    command("Command11");
    const LinesRead read(capture::Chronometers::of(*race_));
    timy.send(" 0000 C1  00:20:00.0000 00\r 0000 C1  00:20:30.0000 00\r");
    test::waitUntil([&] { return read.count == 2; });
    show();
    test::waitUntil([&] { return rowsOf("MSFlexGrid2") == 2; });
    timy.send(" 0000 C1  00:21:00.0000 00\r");
    test::waitUntil([&] { return rowsOf("MSFlexGrid2") == 3; });
    EXPECT_EQ(column("MSFlexGrid2", 2), "00:20:00:00 00:20:30:00 00:21:00:00");
}

TEST_F(CapturedTimes, WhoeverCrossesWhileARiderIsPutRightIsNotThatOne)
{
    showRunning(3);
    const test::Cable timy;
    connectTimy();
    for (const auto& [entry, dialog] : {std::pair("submodif(1)", "Frame6"), {"submodif3(1)", "Frame8"}}) {
        typeOn("2");
        command(entry);
        cross(timy);
        test::opened(dialog).close();
        test::opened("FormRavod");
    }
    typeOn("1");
    command("submodif2(3)");
    cross(timy);
    typeOn("2");
    clerk_.answers(text::riderWillBeMovedTo, Answer::cancel);
    command("submodif2(4)");
    EXPECT_EQ(cross(timy), "0 0 0 0");
}

TEST_F(CapturedTimes, WhoeverCrossesWhileTheMenuOfChangesIsOpenForTheAwaitedRiderIsSomebodyElse)
{
    showRunning(4);
    const test::Cable timy;
    connectTimy();
    clickStarter(Qt::LeftButton);
    clickStarter(Qt::RightButton);
    EXPECT_EQ(cross(timy), "0");
    closeMenu();
    EXPECT_EQ(cross(timy), "0 0") << "nor is he the next one";
    typeOn("4");
    clickStarter(Qt::RightButton);
    EXPECT_EQ(cross(timy), "0 0 0") << "he may have been typed for the menu";
    closeMenu();

    clickStarter(Qt::LeftButton);
    clickStarter(Qt::RightButton);
    closeMenu();
    EXPECT_EQ(cross(timy), "0 0 0 4") << "nobody has crossed under it";
    click(*window_, "Text3");
    auto& suggested = test::control<QListWidget>(*window_, "List2");
    QTest::mouseClick(suggested.viewport(), Qt::LeftButton, {}, suggested.visualItemRect(suggested.item(0)).center());
    clickStarter(Qt::RightButton, 2);
    EXPECT_EQ(cross(timy), "0 0 0 4 3") << "it is open for another one";
    closeMenu();
    clickStarter(Qt::LeftButton, 2);
    window_->commands().popUp("menuimprimir", {});
    EXPECT_EQ(cross(timy), "0 0 0 4 3 2") << "it is another menu";
    closeMenu();

    typeOn("1");
    command("submodif2(2)");
    EXPECT_FALSE(window_->said().isEmpty()) << "nobody is left to be inserted";
    clickStarter(Qt::RightButton);
    closeMenu();
    command("submodif(1)");
    EXPECT_EQ(cross(timy), "0 0 0 4 3 2 1") << "while the first one is put right";
}

TEST_F(CapturedTimes, ATimeThatIsBeingTypedGoesOnBehindAMenu)
{
    showDrawn(3);
    typeOn("2\n");
    for (const char* const part : {"0021", "3000\n"}) {
        clickStarter(Qt::RightButton);
        closeMenu();
        typeOn(part);
    }
    EXPECT_EQ(storedOf(2, "tempsArribada").trimmed(), "00:21:30:000");
}

TEST_F(CapturedTimes, ABurstCountsOnceBehindASideWindowAndAPulledCableIsSaidOnce)
{
    showRunning(3);
    auto timy = std::make_unique<test::Cable>();
    connectTimy();
    QWidget& dialog = openStartData();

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

TEST_F(CapturedTimes, ChipsThatAreMisunderstoodAsTheWindowProposesGiveTimesOnlyOnceTheOfficialHasDecided)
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

}
