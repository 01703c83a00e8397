#include "capture/texts.h"
#include "mtb/texts.h"
#include "mtb/ui/console_fixture.h"
#include "support/devices/decoder.h"
#include "timetrial/trial_fixture.h"
#include "timetrial/ui/form_ravod.h"
#include "tools/ui/decoder/form_ms2.h"

#include <QFile>
#include <QTcpServer>
#include <QTcpSocket>

namespace house {

using namespace std::chrono_literals;
using test::click;
using test::opened;
using test::type;

/// From the decoder's bytes through the decoder link, a program of its own, to the console's list.
class DecoderAndConsole : public mtb::LapConsole {
protected:
    /// The program amb, which asks where the decoder is and then listens.
    void startDecoderLink()
    {
        ASSERT_TRUE(decoder_.listen(QHostAddress::LocalHost));
        tools::FormMS2 first(installation().folders(), {});
        test::show(first);
        type(first, "address", "127.0.0.1");
        type(first, "port", QString::number(decoder_.serverPort()));
        click(first, "Command36(1)");
        test::waitUntil([this] { return decoder_.hasPendingConnections(); });
        line_ = decoder_.nextPendingConnection();
    }
    void pass(const char* transponder, QTime hour)
    {
        line_->write(test::passingRecord(transponder, test::decoderClock(hour)));
    }

    QTcpServer decoder_;
    QTcpSocket* line_ = nullptr;
};

TEST_F(DecoderAndConsole, TimeALapRace)
{
    start(4, oneGroup(2));
    run("UPDATE master SET nTransponder='AB-' || dorsal");
    startDecoderLink();
    QWidget* const amb = &opened("FormAMB");

    window_->activateWindow();
    menu("opp0(2)");
    menu("Command32(0)");
    QWidget* panel = nullptr;
    test::waitUntil([&] {
        for (QWidget* each : QApplication::topLevelWidgets())
            if (each != amb && each->objectName() == "FormAMB" && each->isVisible())
                panel = each;
        return panel != nullptr;
    });
    click(*panel, "Command1");
    test::waitUntil([this] { return shown("Label62") != text::captureNotConnected; });

    clock_.pass(30min);
    pass("AB-3", {10, 10, 0, 250});
    pass("AB-1", {10, 10, 2});
    test::waitUntil([this] {
        clock_.pass(1s); // for the transponders to settle
        return listed() == "3 1";
    });
    EXPECT_EQ(passesOnDisk(1), QStringList({"3 10:00", "1 10:02"}));
    amb->close();
}

class ExportAndTrial : public timetrial::TrialFixture {
protected:
    void write(const char* lines)
    {
        QFile file(platform::realPath("C:\\reads.txt"));
        ASSERT_TRUE(file.open(QIODevice::Append));
        file.write(lines);
    }
    /// Takes the reads that are there.
    void connectChips(QWidget& window, const QString& kindOfTime)
    {
        click(window, "Command51(1)");
        QWidget& panel = opened("FormCronotec");
        type(panel, "Text2", "C:\\reads.txt");
        click(panel, "Option1(1)");
        click(panel, kindOfTime);
        click(panel, "Option3(1)");
        clerk_.answers(text::readsAreThere, platform::Answer::first);
        click(panel, "Command1");
    }

    test::Clerk clerk_;
};

TEST_F(ExportAndTrial, TimeEachRiderWhileTheExportGrows)
{
    makeRace(3);
    begin();
    timetrial::FormRavod window(race_, {}, nullptr, {}, hour_);
    test::show(window);
    click(window, "Command8");
    hour_.pass(30min);

    write("         000000000000000003   10:20:00:000\r\n");
    connectChips(window, "Option2(0)");
    test::waitUntil([this] { return storedOf(3, "temps") == "00:20:00"; });

    write("         000000000000000003   10:20:02:000\r\n         000000000000000002   10:2");
    write("2:00:000\r\n");
    test::waitUntil([this] { return storedOf(2, "temps") == "00:21:00"; });
    EXPECT_EQ(storedOf(3, "temps"), "00:20:00");

    platform::removeFile("C:\\reads.txt");
    test::waitUntil([&] { return window.said().contains("reads.txt"); });
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(window.said().contains("reads.txt")) << "as long as no reads come";
}

TEST_F(ExportAndTrial, LeadToTheRidersOfOneTeamAfterTheOther)
{
    makeRace(6, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Club '||((dorsal+1)/2)");
    begin();
    timetrial::FormRavod window(race_, {}, nullptr, {}, hour_);
    test::show(window);
    click(opened("Frame14"), "Command30");

    write("         000000000000000001   00:25:10:50\r\n         000000000000000003   00:26:10:50\r\n");
    connectChips(window, "Option2(1)");
    const auto title = [] { return static_cast<platform::Window&>(opened("FormCorredorsEquip")).title(); };
    EXPECT_EQ(title(), "Club 1");
    test::typeOn("6\n2");
    write("         000000000000000002   00:27:10:50\r\n");
    test::waitUntil([this] { return stored("temps", "equips WHERE dorsal=2") != ""; });
    test::typeOn("\n1\n");
    opened("FormCorredorsEquip").close();

    test::waitUntil([&] { return title() == "Club 3"; });
    test::typeOn("6\n5\n");
    opened("FormCorredorsEquip").close();
    test::waitUntil([&] { return title() == "Club 2"; });
    EXPECT_EQ(stored("dorsal", "master WHERE orden>0 ORDER BY club,orden"), "2 1 6 5");
    opened("FormCorredorsEquip").close();
}

}
