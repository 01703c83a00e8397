#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/set_clock.h"
#include "tools/texts.h"
#include "tools/ui/start_clock/form1.h"
#include "tools/ui/start_clock/form2.h"

namespace tools {

using namespace test;
using namespace std::chrono_literals;

class StartClockWindow : public Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        platform::makeFolder("E:\\");
        common::writeStartOrder("E:\\cri.ENT",
            {{.dorsal = 11, .tempsSortida = "00:00:00"}, {12, "Anna", "Puig", "", "SUB", "", "CC Ter", "00:01:00"},
                {.dorsal = 13, .tempsSortida = "00:02:00"}});
    }
    void open(const char16_t* hour)
    {
        if (hour)
            common::writeStartHour("E:\\HORASORT.DAT", {*common::RaceTime::parse(hour), {}});
        window_.emplace("C:\\Brunvel", carregar("E:"), clock_, [this](QTime typed) {
            if (typed.hour() == 3)
                throw platform::Failure("refused");
            clock_.setHour(typed);
        });
        show(*window_);
        window_->armAsOrdered();
    }
    QString shown(const QString& name) { return find(*window_, name)->property("text").toString(); }
    void pass(std::chrono::milliseconds time)
    {
        clock_.pass(time);
        waitUntil([this] { return shown("Text1") == clock_.now().toString("HH:mm:ss"); });
    }
    void menu(const QString& name) { command(*window_, name); }

    Clerk clerk_;
    Desktop desktop_;
    SetClock clock_{QTime(10, 20, 13)};
    std::optional<ravod::Form1> window_;
};

TEST_F(StartClockWindow, StartsAtTheHourOfItsFilesAndLeavesTheStopwatchAlone)
{
    platform::writeBytes("C:\\Brunvel\\RAVOD.dat", "times");
    open(u"10:30:00");
    EXPECT_EQ(shown("Text3") + shown("Command4"), "10:30:00Desactivar");

    pass(9min + 57s);
    EXPECT_EQ(desktop_.played.size(), 1);
    QStringList all;
    for (const char* const name :
        {"Label1", "Label3", "Text4", "Text6", "Text5", "Text9", "Text7", "Text8", "Text2", "Text10"})
        all.append(shown(name));
    EXPECT_EQ(all.join(u'|'), "00:00:10|50|12|Puig , Anna|CC Ter|00:01:00|13||1|2");
    EXPECT_FALSE(find(*window_, "Command4")->isVisible());
    EXPECT_EQ(platform::readBytes("C:\\Brunvel\\RAVOD.dat"), "times");
    EXPECT_EQ(platform::readLines("C:\\Brunvel\\RAVOD-salidas.dat").value().front(), " 37800 ");

    click(*window_, "Command1(1)");
    clock_.setHour(QTime(11, 30));
    pass(50s);
    EXPECT_EQ(shown("Label1") + shown("Text4"), "00:01:0013") << "the computer's hour does not move a running clock";
    EXPECT_EQ(desktop_.played.size(), 1);
}

TEST_F(StartClockWindow, CancellingLeadsToTheMinutesAndSettingTheHourKeepsTheStart)
{
    open(u"10:30:00");
    click(*window_, "Command4");
    EXPECT_EQ(shown("Label4"), text::enterMinutesToWait);
    typeOn("1045\n\n");
    EXPECT_EQ(window_->said(), text::isNoMinutes.with(text::startAtHour)) << "an hour is no wait of 17 hours";
    typeOn("123\n\n");
    EXPECT_EQ(shown("Text3"), "12:23:13");

    menu("op11");
    typeOn("25:00\n\n");
    EXPECT_EQ(window_->said(), text::isNoHour.with("25:00"));
    typeOn("3:00\n\n");
    EXPECT_EQ(window_->said(), "refused");
    type(*window_, "Text3", "12:23\n\n");
    pass(1s);
    EXPECT_EQ(shown("Label3") + shown("Command4"), "12Desactivar");
}

TEST_F(StartClockWindow, WithoutAnHourItNamesTheFileAndIsStartedByHandFromAnyRider)
{
    open(nullptr);
    EXPECT_TRUE(window_->said().contains("(RAVOD)»") && window_->said().contains("E:\\HORASORT.DAT"));
    EXPECT_EQ(platform::fileNames("E:\\"), QStringList{"cri.ENT"});
    menu("opmar(2)");
    for (const char* const step : {"Command5(0)", "Command5(1)", "Command5(1)", "Command5(1)", "Command5(0)"})
        click(*window_, step);
    EXPECT_EQ(shown("Label1"), "00:01:00");
    press(Qt::Key_Return);
    EXPECT_EQ(desktop_.played.size(), 1);
    pass(5s);
    EXPECT_EQ(shown("Label1") + shown("Text4"), "00:01:0513");

    clerk_.answers(text::countFromPastHour, platform::Answer::yes);
    open(nullptr);
    pass(4s);
    EXPECT_EQ(shown("Label1") + shown("Text4"), "00:01:0913") << "taken up after a breakdown";
}

TEST_F(StartClockWindow, OpenedInTheMiddleOfTheStartsItAsksWhetherTheyHaveBegun)
{
    clerk_.answers(text::countFromPastHour, platform::Answer::no);
    open(u"10:19:00");
    pass(1s);
    EXPECT_EQ(shown("Label1"), "00:00:00");

    menu("opmar(1)");
    clerk_.answers(text::countFromPastHour, platform::Answer::yes);
    typeOn("10:19\n\n");
    pass(1s);
    EXPECT_EQ(shown("Label1") + shown("Text4"), "00:01:1513");
}

TEST_F(StartClockWindow, IsLeftInTheMiddleOfTheStartsOnlyAfterAQuestion)
{
    open(u"10:20:14");
    pass(2s);
    for (const auto answer : {platform::Answer::cancel, platform::Answer::ok}) {
        clerk_.answers(text::leaveBeforeAllStarted, answer);
        click(*window_, "Command6");
        EXPECT_EQ(window_->isVisible(), answer == platform::Answer::cancel);
    }
    window_->show();
    pass(2min);
    click(*window_, "Command6");
    EXPECT_FALSE(window_->isVisible()) << "the last one has left";
}

TEST_F(StartClockWindow, TheDriveWithTheStartOrderIsProposed)
{
    ravod::Form2 drives(installation().folders());
    show(drives);
    press(Qt::Key_Return);
    const std::unique_ptr<QWidget> clock(&opened("Form1"));
    EXPECT_EQ(control<QLabel>(*clock, "Text4").text(), "11");
}

}
