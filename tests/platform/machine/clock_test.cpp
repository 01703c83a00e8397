#include "platform/machine/clock.h"
#include "support/set_clock.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

TEST(SteadyClock, RunsOnOverMidnightWhenSomebodySetsTheComputersHour)
{
    test::SetClock computer(QTime(23, 59, 0));
    const platform::SteadyClock clock(computer);
    computer.pass(30s);
    computer.setHour(QTime(8, 0));
    computer.pass(45s + 7ms);
    EXPECT_EQ(clock.now().time(), QTime(0, 0, 15, 7));
    EXPECT_EQ(clock.now().date(), QDate(2026, 4, 20));
}
