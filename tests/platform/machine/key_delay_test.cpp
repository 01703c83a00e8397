#include "platform/machine/key_delay.h"

#include <gtest/gtest.h>

namespace platform {

using namespace std::chrono_literals;

TEST(KeyDelays, AKeyThatWaitedKeepsItsMoment)
{
    KeyDelay keys;
    EXPECT_EQ(keys.of(1000ms, 5003ms), 0ms);
    EXPECT_EQ(keys.of(2000ms, 6001ms), 0ms);
    EXPECT_EQ(keys.of(3000ms, 7801ms), 800ms);
    EXPECT_EQ(keys.of(4000ms, 38001ms), 30s) << "a shared drive has hung";
    EXPECT_EQ(keys.of(30s, 38002ms), 4001ms) << "and so did the keys behind it";
    EXPECT_EQ(keys.of(5ms, 1200h), 0ms) << "the stamps have begun again";
}

}
