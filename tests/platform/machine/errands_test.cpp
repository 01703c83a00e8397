#include "platform/machine/errands.h"

#include <gtest/gtest.h>

#include <semaphore>

namespace platform {

using namespace std::chrono_literals;

TEST(Errands, ADriveThatHangsDoesNotHoldTheEndOfTheProgram)
{
    std::binary_semaphore drive(0);
    Errands errands;
    errands.run([&] { drive.acquire(); }, [] {}, [](const QString&) {});
    EXPECT_FALSE(Errands::finishWithin(1ms));
    drive.release();
    EXPECT_TRUE(Errands::finishWithin(60s));
}

}
