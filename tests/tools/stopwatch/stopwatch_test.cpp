#include "tools/stopwatch/stopwatch.h"

#include "common/race/start_file.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/killed.h"
#include "support/office.h"

namespace tools {

namespace {

const QString folder = "C:\\Brunvel";
const QString stateFile = "C:\\Brunvel\\RAVOD.dat";
const QDateTime ten(QDate(2026, 4, 19), QTime(10, 0, 0, 500));

}

using StopwatchFile = test::Office;

TEST_F(StopwatchFile, HoldsEverythingAfterEveryChangeAndRunsOnOverMidnight)
{
    common::writeStartOrder("C:\\cri.ENT", {{.dorsal = 130, .tempsSortida = "01:11:00"}});
    Stopwatch watch(folder, ten);
    watch.setFormat(TimeFormat::hundredths);
    watch.setMode(CaptureMode::bibsAndTimes);
    watch.carregar("C:\\cri.ENT");
    watch.addMinutes(60);
    watch.start(ten);
    watch.record(ten.addMSecs(5'129), 7);
    watch.record(ten.addMSecs(67'250), 15);

    EXPECT_EQ(platform::readLines(stateFile),
        (QStringList{" 36000500000 ", " 1000000000000 ", "09:00", "01:00:05:129", "01:01:07:25", "0:01:02:12", " 1 ",
            " 1 ", " 2 ", "   1- 01:00:05:12 - 0:00:00:00", "   1-   7- 01:00:05:12 - 0:00:00:00",
            "   2- 01:01:07:25 - 0:01:02:12", "   2-  15- 01:01:07:25 - 0:01:02:12", " 1 ", "   1- 130 - 1:11:00"}));

    const QDateTime night = ten.addSecs(15 * 3600);
    Stopwatch again(folder, night);
    EXPECT_EQ(again.state().lines(), watch.state().lines());
    EXPECT_EQ(again.tempsRavod(night).textWithThousandths(), "16:00:00:000");
    again.stop(night.addMSecs(700));
    const Stopwatch stopped(folder, night.addSecs(60));
    EXPECT_FALSE(stopped.isRunning());
    EXPECT_EQ(stopped.tempsRavod(night.addSecs(60)).textWithThousandths(), "16:00:00:700");
}

TEST_F(StopwatchFile, CutAnywhereItGivesWhatIsThere)
{
    Stopwatch watch(folder, ten);
    watch.start(ten);
    watch.record(ten, 0);
    const QByteArray whole = *platform::readBytes(stateFile);
    for (qsizetype length = 0; length <= whole.size(); ++length) {
        platform::writeBytes(stateFile, whole.left(length));
        const StopwatchState state = Stopwatch(folder, ten).state();
        EXPECT_EQ(state.formatTemps, TimeFormat::thousandths);
        EXPECT_LE(state.recorded.size(), 1u);
    }
}

TEST_F(StopwatchFile, OneThatCannotBeReadIsSetAsideAndKeepsNobodyFromTimekeeping)
{
    platform::makeFolder(stateFile);
    Stopwatch watch(folder, ten);
    EXPECT_EQ(watch.setAside(), "C:\\Brunvel\\RAVOD 2026-04-19 10.00.00.dat");
    EXPECT_TRUE(platform::exists(watch.setAside()));
    watch.start(ten);
    EXPECT_TRUE(Stopwatch(folder, ten).isRunning());
}

TEST_F(StopwatchFile, KilledAtAnyMomentItHasEveryRecordedTime)
{
    Stopwatch(folder, ten).start(ten);
    const QString confirmed = "C:\\confirmed.txt";
    for (const int milliseconds : {3, 17, 40, 61}) {
        Stopwatch watch(folder, ten);
        test::killedDuring(
            [&] {
                watch.record(ten.addSecs(qint64(watch.state().recorded.size())), 0);
                platform::writeBytes(confirmed, QByteArray::number(watch.state().recorded.size()));
            },
            milliseconds);
        const auto recorded = Stopwatch(folder, ten).state().recorded;
        EXPECT_GE(recorded.size(), platform::readBytes(confirmed).value_or("0").toUInt());
        for (size_t each = 0; each < recorded.size(); ++each)
            ASSERT_EQ(recorded[each].time, common::RaceTime::ofSeconds(qint64(each)).textWithThousandths());
    }
}

TEST_F(StopwatchFile, ATimeThatAFullDiskRefusesIsToldAndStoredWithTheNext)
{
    Stopwatch watch(folder, ten);
    watch.start(ten);
    {
        const test::FullDisk full(10);
        EXPECT_THROW(watch.record(ten, 0), platform::Failure);
    }
    EXPECT_FALSE(watch.isStored());
    watch.record(ten, 0);
    EXPECT_EQ(Stopwatch(folder, ten).state().recorded.size(), 2u);
}

}
