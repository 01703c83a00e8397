#include "tools/ui/stopwatch/form_zadidaroza.h"

#include "common/race/start_file.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/windows/application.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/set_clock.h"
#include "tools/texts.h"

#include <QAction>
#include <QApplication>
#include <QListWidget>
#include <QTest>

namespace tools {

using namespace test;
using namespace std::chrono_literals;
using platform::Answer;

class StopwatchWindow : public Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        open();
    }
    void open()
    {
        window_.emplace(installation().folders(), clock_);
        show(*window_);
    }
    QString shown(const QString& name) { return find(*window_, name)->property("text").toString(); }
    QAction& item(const QString& name) { return *window_->findChild<QAction*>(name); }
    QStringList lines()
    {
        QStringList all;
        const auto& list = control<QListWidget>(*window_, "List1");
        for (int row = 0; row < list.count(); ++row)
            all.append(list.item(row)->text());
        return all;
    }
    static std::optional<QStringList> result(const QString& name)
    {
        return platform::readLines("C:\\Brunvel\\copias\\" + name);
    }

    Clerk clerk_;
    SetClock clock_;
    std::optional<FormZadidaroza> window_;
};

TEST_F(StopwatchWindow, TakesTimesOnlyWhileItRunsAndAtTheMomentOfTheKey)
{
    platform::writeLines("C:\\Brunvel\\copias\\TiemposSalida.txt", {"in use"});
    press(Qt::Key_F1);
    for (const char* const button : {"Command2(0)", "Command2(1)", "Command2(1)", "Command2(0)", "Command1(0)"})
        click(*window_, button);
    clock_.pass(5s + 7ms);
    press(Qt::Key_Return);
    clock_.pass(1h);
    press(Qt::Key_F3);
    click(*window_, "Command1(1)");
    press(Qt::Key_F1);
    EXPECT_EQ(shown("Label2") + ' ' + shown("Label4") + ' ' + shown("Label8"), "2 00:01:05:007 1:00:00:000");

    click(*window_, "Command6");
    EXPECT_EQ(window_->said(), text::recordsSaved + "  C:\\Brunvel\\copias: Tiempos-Ravod.txt");
    EXPECT_EQ(result("Tiempos-Ravod.txt"), (QStringList{"00:01:05:007", "01:01:05:007"}));
    EXPECT_EQ(result("TiemposSalida.txt"), QStringList{"in use"});
    EXPECT_FALSE(result("dorsales-Ravod.txt"));

    platform::removeFolder(installation().folders().copies);
    click(*window_, "Command6");
    EXPECT_TRUE(result("Tiempos-Ravod.txt")) << "where the main program never ran there is no folder yet";

    platform::removeFolder(installation().folders().copies);
    platform::makeFolder(platform::joined(installation().folders().copies, "Tiempos-Ravod.txt"));
    click(*window_, "Command6");
    EXPECT_TRUE(window_->said().contains("Tiempos-Ravod.txt"));
}

TEST_F(StopwatchWindow, TakesBibsWithTheirTimesAndCorrectsThem)
{
    command(*window_, "op2(0)");
    command(*window_, "opp2");
    click(*window_, "Command1(0)");
    typeOn("12b\n");
    clock_.pass(62s);
    typeOn("15");
    press(Qt::Key_F1);
    EXPECT_EQ(result("TiemposSalida.txt"), (QStringList{"  12,00:00:00", "  15,00:01:02"}));

    control<QListWidget>(*window_, "List1").setCurrentRow(0);
    type(*window_, "List1", "\n7\n3\n");
    const QStringList all
        = {"   1-   7- 00:00:00 - 0:00:00", "   2-  15- 00:01:02 - 0:01:02", "   3-   3- 00:01:02 - 0:01:02"};
    EXPECT_EQ(lines(), all);
    open();
    EXPECT_EQ(lines(), all);
    click(*window_, "Command6");
    EXPECT_EQ(result("dorsales-Ravod.txt"), (QStringList{"   7", "  15", "   3"}));
    EXPECT_EQ(result("dorsales-Tiempos-Ravod.txt")->first(), "   7,00:00:00");
}

TEST_F(StopwatchWindow, ABibThatIsTooGreatLosesNoTimeAndJoinsNoOther)
{
    command(*window_, "op2(0)");
    command(*window_, "opp2");
    click(*window_, "Command1(0)");
    typeOn("99999\n");
    EXPECT_TRUE(window_->said().contains(text::recordedWithoutBib.with(1)));
    typeOn("45\n");
    typeOn("10000");
    press(Qt::Key_F1);
    EXPECT_TRUE(window_->said().contains(text::recordedWithoutBib.with(3)));
    control<QListWidget>(*window_, "List1").setCurrentRow(0);
    type(*window_, "List1", "\n99999\n44\n");
    click(*window_, "Command6");
    EXPECT_EQ(result("dorsales-Ravod.txt"), (QStringList{"  44", "  45", "   0"}));
}

TEST_F(StopwatchWindow, TheFilesOfAnEarlierRunAreToldApartFromThoseThatAreWritten)
{
    platform::writeLines("C:\\Brunvel\\copias\\dorsales-Tiempos-Ravod.txt", {"   7,00:12:34"});
    command(*window_, "opp22");
    typeOn("44\n");
    click(*window_, "Command6");
    EXPECT_EQ(window_->said(),
        text::recordsSaved + "  C:\\Brunvel\\copias: dorsales-Ravod.txt\n"
            + text::filesOfBefore.with("dorsales-Tiempos-Ravod.txt"));
    EXPECT_EQ(result("dorsales-Tiempos-Ravod.txt"), QStringList{"   7,00:12:34"});
}

TEST_F(StopwatchWindow, HasItsSizeBeforeTheDesktopPlacesIt)
{
    command(*window_, "opp2");
    click(*window_, "Command1(0)");
    window_.reset();
    static_cast<platform::Application*>(qApp)->dress("white");
    window_.emplace(installation().folders(), clock_);
    const int before = window_->sizeHint().width();
    show(*window_);
    EXPECT_EQ(window_->width(), before);
    window_.reset();
    qApp->setStyleSheet({});
}

TEST_F(StopwatchWindow, AfterAClickIntoTheListTheNextBibsAreRecorded)
{
    command(*window_, "op2(0)");
    command(*window_, "opp2");
    click(*window_, "Command1(0)");
    typeOn("12\n");
    auto& list = control<QListWidget>(*window_, "List1");
    const QPoint first = list.viewport()->mapTo(&*window_, list.visualItemRect(list.item(0)).center());
    QTest::mouseClick(window_->windowHandle(), Qt::LeftButton, {}, first);
    typeOn("21\n22\n");
    QTest::mouseDClick(window_->windowHandle(), Qt::LeftButton, {}, first);
    typeOn("7\n23\n");
    click(*window_, "Command6");
    EXPECT_EQ(result("dorsales-Ravod.txt"), (QStringList{"   7", "  21", "  22", "  23"}));
}

TEST_F(StopwatchWindow, SettingTheComputersHourMovesNoTime)
{
    const auto storedStart = [] { return platform::readLines("C:\\Brunvel\\RAVOD.dat")->first(); };
    click(*window_, "Command1(0)");
    clock_.pass(10s);
    clock_.setHour(QTime(9, 0, 10));
    press(Qt::Key_F1);
    EXPECT_EQ(shown("Label5"), "00:00:10:000");

    waitUntil([&] { return storedStart() == " 32400000000 "; });
    open();
    clock_.pass(5s);
    press(Qt::Key_F1);
    EXPECT_EQ(shown("Label5"), "00:00:15:000");
}

TEST_F(StopwatchWindow, AKeyThatWaitedForTheDiskKeepsItsMoment)
{
    const auto pressEnter = [](int stamp) {
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        enter.setTimestamp(stamp);
        QApplication::sendEvent(QApplication::focusWidget(), &enter);
    };
    pressEnter(1000);
    clock_.pass(3s);
    pressEnter(3200);
    EXPECT_EQ(shown("Label5"), "00:00:02:200");
}

TEST_F(StopwatchWindow, AsksOnceAndOnlyWhenSomethingWouldGo)
{
    click(*window_, "Command1(0)");
    press(Qt::Key_F1);
    EXPECT_FALSE(item("op2(1)").isEnabled());
    click(*window_, "Command1(1)");
    command(*window_, "opp2");
    clerk_.answers(text::formatClearsTimes, Answer::cancel);
    command(*window_, "op2(1)");
    EXPECT_TRUE(item("op2(2)").isChecked() && !item("op2(1)").isChecked() && lines().size() == 1);
    clerk_.answers(text::formatClearsTimes, Answer::ok);
    command(*window_, "op2(1)");
    EXPECT_EQ(shown("Label4"), "00:00:00:00");

    command(*window_, "opp22");
    typeOn("44\n5");
    press(Qt::Key_F1);
    clerk_.answers(text::bibsWithoutTimeGo, Answer::cancel);
    command(*window_, "opp22");
    EXPECT_TRUE(item("opp22").isChecked());
    EXPECT_EQ(lines(), (QStringList{"   1-  44", "   2-   5"}));
    clerk_.answers(text::bibsWithoutTimeGo, Answer::ok);
    command(*window_, "opp22");
    EXPECT_TRUE(lines().isEmpty() && find(*window_, "Command3")->isVisible());
}

TEST_F(StopwatchWindow, BibsOnlyAndBackKeepsTheTimes)
{
    command(*window_, "op2(0)");
    click(*window_, "Command1(0)");
    clock_.pass(5s);
    press(Qt::Key_F1);
    click(*window_, "Command1(1)");
    const QStringList taken = lines();
    command(*window_, "opp22");
    command(*window_, "opp22");
    EXPECT_EQ(lines(), taken);

    command(*window_, "opp22");
    typeOn("44\n");
    clerk_.answers(text::bibsWithoutTimeGo, Answer::ok);
    command(*window_, "opp22");
    EXPECT_EQ(lines(), taken);
    click(*window_, "Command6");
    EXPECT_EQ(result("Tiempos-Ravod.txt"), QStringList{"00:00:05"});
}

TEST_F(StopwatchWindow, WithNothingRecordedTheFilesOfTheRaceBeforeStay)
{
    platform::writeLines("C:\\Brunvel\\copias\\Tiempos-Ravod.txt", {"00:12:34"});
    click(*window_, "Command6");
    EXPECT_EQ(result("Tiempos-Ravod.txt"), QStringList{"00:12:34"});
    EXPECT_EQ(window_->said(), text::nothingWasRecorded);
}

TEST_F(StopwatchWindow, AStopByMistakeCanBeTakenBackAfterARestartToo)
{
    const struct {
        Answer answer;
        const char* reading;
    } cases[] = {
        {Answer::yes, "00:00:09:500"},
        {Answer::no, "00:00:04:000"},
        {Answer::cancel, ""},
    };
    for (const auto& c : cases) {
        click(*window_, "Command1(0)");
        clock_.pass(2500ms);
        click(*window_, "Command1(1)");
        clock_.pass(5s);
        open();
        clerk_.answers(text::doesPauseCount, c.answer);
        press(Qt::Key_Return); // the focus is on "Start"
        clock_.pass(2s);
        press(Qt::Key_F1);
        EXPECT_EQ(lines().value(0).section(" - ", 0, 0).mid(11), c.reading);
        if (find(*window_, "Command1(1)")->isVisible())
            click(*window_, "Command1(1)");
        clerk_.answers(text::clearingLosesAll, Answer::ok);
        click(*window_, "Command4");
    }
}

TEST_F(StopwatchWindow, CountsDownTheLastMinuteOfTheChosenRider)
{
    common::writeStartOrder("C:\\cri.ENT", {{.dorsal = 130, .tempsSortida = "00:11:00"}});
    command(*window_, "opp2");
    clerk_.chooses(text::chooseStartFile, platform::realPath("C:\\cri.ENT"));
    click(*window_, "Command7");
    click(*window_, "Command4");
    click(*window_, "Command1(0)");
    control<QListWidget>(*window_, "List2").setCurrentRow(0);
    EXPECT_EQ(shown("Text1"), "130");
    typeOn("7"); // another one comes first
    EXPECT_EQ(shown("Text1"), "7");
    control<QListWidget>(*window_, "List2").setCurrentRow(-1);
    control<QListWidget>(*window_, "List2").setCurrentRow(0);
    for (const auto& [time, countdown] : {std::pair{30'000ms, "0"}, {584'600ms, "46"}, {46'000ms, "0"}}) {
        const QString before = shown("Label1");
        clock_.pass(time);
        waitUntil([&] { return shown("Label1") != before; });
        EXPECT_EQ(shown("Label18"), countdown);
    }
}

}
