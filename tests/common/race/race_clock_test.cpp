#include "common/race/race_clock.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "support/killed.h"
#include "support/office.h"
#include "support/set_clock.h"

using namespace common;
using namespace std::chrono_literals;

namespace {

class TheRaceClock : public test::Office {
protected:
    const QString file = "C:\\Brunvel\\CRI.dat";

    static QString shown(const RaceClock& clock) { return clock.reading().value().textWithThousandths(); }
};

TEST_F(TheRaceClock, IsStoredAsEveryReaderOfTheFileExpectsIt)
{
    test::SetClock hour(QTime(10, 2, 15, 500));
    RaceClock clock(file, hour);
    EXPECT_FALSE(clock.reading());

    clock.start({clock.timeOfDay(), RaceTime::ofSeconds(36'000), "00:02"});
    EXPECT_EQ(platform::readBytes(file), " 36135500000 \r\n 10000000000000 \r\n00:02\r\n");
    EXPECT_EQ(clock.started()->zeroHour().text(), "00:02:15");

    clock.stop(5);
    EXPECT_EQ(platform::readBytes(file), " 0 \r\n 0 \r\n     \r\n");
    EXPECT_FALSE(RaceClock(file, hour).isRunning());
}

TEST_F(TheRaceClock, RunsOnWhileTheProgramIsClosedAndOverMidnight)
{
    for (const QTime start : {QTime(9, 0), QTime(23, 50), QTime(0, 0)}) {
        test::SetClock hour(start);
        RaceClock clock(file, hour);
        clock.start({clock.timeOfDay(), RaceTime(60'007), {}});
        hour.pass(20min);
        EXPECT_EQ(shown(clock), "00:21:00:007");
        EXPECT_EQ(shown(RaceClock(file, hour)), "00:21:00:007");
    }
}

TEST_F(TheRaceClock, IsNotMovedByTheComputersHour)
{
    test::SetClock hour(QTime(10, 0));
    RaceClock clock(file, hour);
    clock.start({clock.timeOfDay(), {}, {}});
    hour.setHour(QTime(9, 0));
    hour.pass(25h);
    EXPECT_EQ(shown(clock), "25:00:00:000");
}

TEST_F(TheRaceClock, TakesAStartThatWasOrIsToCome)
{
    test::SetClock hour(QTime(0, 5));
    RaceClock clock({}, hour);
    clock.start({RaceTime(QTime(23, 50)), {}, {}});
    EXPECT_EQ(shown(clock), "00:15:00:000");

    clock.start({RaceTime(QTime(0, 6)), {}, {}});
    hour.pass(90s);
    EXPECT_EQ(shown(clock), "00:00:30:000");

    // The second race of the day, as it is set in the morning.
    hour.setHour(QTime(9, 0));
    clock.start({RaceTime(QTime(12, 30)), {}, {}});
    EXPECT_EQ(shown(clock), "-03:30:00:000");
}

TEST_F(TheRaceClock, DoesNotStartWhenItCannotBeKept)
{
    RaceClock clock(file);
    const test::FullDisk full(0);
    EXPECT_THROW(clock.start({clock.timeOfDay(), {}, {}}), platform::Failure);
    EXPECT_FALSE(clock.isRunning());
}

}
