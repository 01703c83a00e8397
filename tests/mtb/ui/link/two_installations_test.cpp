#include "common/race/linked_race.h"
#include "mtb/ui/console_fixture.h"
#include "platform/files/paths.h"

#include <QDir>
#include <QProcess>

#include <iostream>

namespace mtb {

static constexpr auto firstDrives = "DRIVES_OF_THE_FIRST";

/// Two officials time one race, each on a computer with drives of its own: C: of the first is E: of the second, and C:
/// of the second is R: of the first. The second one is this test program once more.
class TwoInstallations : public LapConsole {
protected:
    static constexpr auto isReady = "the second computer is ready";

    static QString drives() { return qEnvironmentVariable("TASCOR_DRIVES"); }

    void startSecond()
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(firstDrives, drives());
        second_.setProcessEnvironment(environment);
        second_.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=TwoInstallations.TheSecondComputer"});
        test::waitUntil([this] { return (told_ += second_.readAllStandardOutput()).contains(isReady); });
    }
    void endSecond()
    {
        second_.write("\n");
        second_.closeWriteChannel();
        EXPECT_TRUE(second_.waitForFinished(20000));
        EXPECT_EQ(second_.exitCode(), 0) << (told_ + second_.readAllStandardOutput()).toStdString();
    }

    QProcess second_;
    QByteArray told_;
};

TEST_F(TwoInstallations, TimeTheSameRaceAndCompare)
{
    start(6, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20");
    startSecond();
    common::storeLinkedFolder(*event_, "zuzaziv.dat", QString(event_->folder()).replace(0, 1, 'R'));
    window_.reset();
    open();

    menu("Command16");
    test::waitUntil([this] { return grid("MSFlexGrid3").model()->rowCount() == 4; });
    EXPECT_EQ(shown("Text11"), "3 Errors");
    test::click(*window_, "Command41");
    test::waitUntil([this] { return shown("Text11") == "BE"; });
    EXPECT_EQ(passesOnDisk(1).first(2), (QStringList{"1 10:00", "4 10:05"}));

    ride("5@10:40");
    menu("Check12");
    test::press(Qt::Key_Escape);
    test::waitUntil([this] {
        const QString there = QString(event_->folder()).replace(0, 1, 'R');
        return racedata::LapFiles(there, 1, 1).read(1).size() == 5;
    });
    endSecond();
}

/// What the second process does.
class SecondInstallation : public TwoInstallations {
    void TestBody() override;
};

/// There is no such test unless the one above has started this process.
[[maybe_unused]] const bool isSecond = qEnvironmentVariableIsSet(firstDrives)
    && testing::RegisterTest("TwoInstallations", "TheSecondComputer", nullptr, nullptr, __FILE__, __LINE__,
        []() -> TwoInstallations* { return new SecondInstallation; });

void SecondInstallation::TestBody()
{
    const QString first = qEnvironmentVariable(firstDrives);
    ASSERT_TRUE(QFile::link(first + "/C", drives() + "/E"));
    ASSERT_TRUE(QFile::link(drives() + "/C", first + "/R"));

    const QString races = installation().folders().cursa;
    const QString there = QString(races).replace(0, 1, 'E');
    const QString name = platform::folderNames(there).value(0);
    platform::makeFolder(platform::joined(races, name));
    common::Race own(installation(), platform::joined(there, name)); // it can be read, also while the first one times
    for (const QString& file : platform::fileNames(own.folder()))
        if (!file.endsWith(".vts"))
            platform::copyFile(own.file(file), platform::joined(platform::joined(races, name), file));
    event_ = std::make_shared<common::Race>(installation(), platform::joined(races, name));
    open();
    started_ = clock_.steady();
    ride("1@10:00 4@10:05 2@10:10 3@10:20");
    std::cout << isReady << std::endl;

    std::string line;
    std::getline(std::cin, line);
    // The first computer has handed over its lap.
    test::waitUntil([this] { return grid("MSFlexGrid1").model()->rowCount() == 5; });
}

}
